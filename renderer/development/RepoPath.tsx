import './repoPath.css'
import { joinClassNames } from '../foundation/joinClassNames'

interface RepoPathProps {
  path: string
  className?: string
}

/** A repository's path. Where it has no room its start is cut off, since the repository's own name comes last. */
export function RepoPath({ path, className }: RepoPathProps) {
  const nameStart = path.lastIndexOf('/') + 1
  return (
    <span className={joinClassNames('repo-path cut', className)}>
      <bdi dir="ltr">
        <span className="repo-path__groups">{path.slice(0, nameStart)}</span>
        {path.slice(nameStart)}
      </bdi>
    </span>
  )
}

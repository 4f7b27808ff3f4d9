/*
 * Draws the logo, then the catalogue of app icons and the workspace icons. Both rows are read from
 * the shared lists, so a new icon appears here by itself. The ids serve as React keys and must be
 * unique within their list.
 */
import { workspaceIconIds } from '../../../shared/workspaces/workspaceIcons'
import { appIconCatalog, appIconImage } from '../../foundation/components/appIcons'
import { QuartzMillLogo } from '../../foundation/components/QuartzMillLogo'
import { WorkspaceIcon } from '../../foundation/components/WorkspaceIcon'

export const title = 'Artwork'
export const order = 8

export function Section() {
  return (
    <>
      <QuartzMillLogo className="gallery__logo" />
      <div className="gallery__line">
        {appIconCatalog.map(({ id, label }) => (
          <img key={id} src={appIconImage(id)} width={56} height={56} alt={label} data-tooltip={label} />
        ))}
      </div>
      <div className="gallery__line">
        {workspaceIconIds.map(id => (
          <WorkspaceIcon key={id} icon={id} size={18} />
        ))}
      </div>
    </>
  )
}

/*
 * Supplies one commit and the file changes that a diff view has to tell apart, plus a generator
 * for very large commits. The same patch text serves the small sample and the generated files.
 */
import type { CommitDiffFile, GitCommit } from '../../shared/gitlab/gitlabCommits'

export const sampleCommit: GitCommit = {
  id: 'commit',
  projectId: 'ledger',
  sha: '9f31c07be2a1440d8f0a5c1e7d2b6a9034fe1c55',
  shortSha: '9f31c07b',
  title: 'PAY-1482 Read the refund back when the ledger answers 409',
  message: 'PAY-1482 Read the refund back when the ledger answers 409',
  authorName: 'Ines Carvalho',
  committedAt: '2027-03-07T14:12:00.000Z',
  webUrl: 'https://gitlab.example/ledger/-/commit/9f31c07b',
}

/**
 * The hunk headers must agree with the lines below them: the first hunk has 5 unchanged, 3 removed
 * and 8 added lines, hence 8 old and 13 new. Those 5 extra lines move the second hunk from 79 to
 * 84. Backticks and dollar signs are escaped so that they stay text.
 */
const refund = `@@ -12,8 +12,13 @@ export class RefundWorker {
   async post(refund: Refund): Promise<Booking> {
-    const reply = await this.ledger.post('/refunds', refund, { key: randomUUID() })
-    if (reply.status === 409) throw new TransportFailure(reply)
+    const reply = await this.ledger.post('/refunds', refund, { key: refund.idempotencyKey })
+    // A 409 means that the first try is booked already.
+    if (reply.status === 409) return this.ledger.read(\`/refunds/\${refund.id}\`)
     return bookingOf(reply)
   }
 
-  private retries = 5
+  private retries = 3
+
+  get exhausted(): boolean {
+    return this.attempts >= this.retries
+  }
 }
@@ -79,4 +84,3 @@ function bookingOf(reply: Reply): Booking {
   const { id, amount, currency } = reply.body
-  console.log('booked', id)
   return { id, amount, currency }
 }`

/**
 * One file each that is changed, added, renamed and deleted. The added one has no old path, and
 * the renamed one has an empty diff because only its path changed.
 */
export const sampleDiff: CommitDiffFile[] = [
  { oldPath: 'src/refunds/RefundWorker.ts', newPath: 'src/refunds/RefundWorker.ts', diff: refund },
  {
    newPath: 'docs/refunds/what-a-409-means.md',
    newFile: true,
    diff: '@@ -0,0 +1,3 @@\n+# What a 409 means\n+\n+The refund is booked. Read it back.',
  },
  {
    oldPath: 'src/refunds/transportFailure.ts',
    newPath: 'src/http/TransportFailure.ts',
    renamedFile: true,
    diff: '',
  },
  {
    oldPath: 'config/legacy.yml',
    newPath: 'config/legacy.yml',
    deletedFile: true,
    diff: '@@ -1,2 +0,0 @@\n-refunds:\n-  retries: 5',
  },
]

/** The files of a commit that is as large as a view must cope with. */
export function manyFiles(count: number): CommitDiffFile[] {
  return Array.from({ length: count }, (_, index) => {
    // The index keeps the paths distinct, though all files share one patch.
    const path = `src/module${index}/RefundWorker.ts`
    return { oldPath: path, newPath: path, diff: refund }
  })
}

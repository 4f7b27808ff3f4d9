/*
 * Turns a path into a status, headers and the bytes of a file. readPageFile decodes the path and
 * keeps it within the folder, then leaves the reading to readFileReply, which checks no folder and
 * takes the file it is given. What can't be read ends in the shared 404 reply.
 */
import { readFile } from 'node:fs/promises'
import { extname, resolve, sep } from 'node:path'

/** Scripts come from the page's own files only; pictures and samples of voices also from where services keep them. */
const CONTENT_SECURITY_POLICY = [
  "default-src 'self'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob: https: http://localhost:*",
  "media-src 'self' data: blob: https:",
  "font-src 'self' data:",
  "connect-src 'self' data: blob:",
  "worker-src 'self' blob:",
  "frame-src 'none'",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ')

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

export interface PageReply {
  status: number
  headers: Record<string, string>
  body: Buffer
}

/** Answers a path of the page's address from the folder of its built files, and from nowhere else. */
export async function readPageFile(folder: string, path: string): Promise<PageReply> {
  const root = resolve(folder)
  // The dot makes the path relative: without it, resolve would take /page.js as absolute and drop
  // the root. /..%2fsecret.txt becomes ./../secret.txt, which lands beside the folder.
  const file = resolve(root, `.${decodePath(path === '/' ? '/index.html' : path)}`)
  // The separator matters: with the root /a/page, a file in /a/page-old would otherwise pass.
  if (!file.startsWith(root + sep)) return notFound
  return readFileReply(file)
}

export async function readFileReply(file: string): Promise<PageReply> {
  // A missing file or a folder gives undefined; an empty file still gives a Buffer, and so a 200.
  const body = await readFile(file).catch(() => undefined)
  if (!body) return notFound
  const type = TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream'
  const headers: Record<string, string> = { 'content-type': type, 'x-content-type-options': 'nosniff' }
  if (type.startsWith('text/html')) headers['content-security-policy'] = CONTENT_SECURITY_POLICY
  return { status: 200, headers, body }
}

export const notFound: PageReply = {
  status: 404,
  headers: { 'content-type': 'text/plain' },
  body: Buffer.from('Not found'),
}

function decodePath(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    // A broken escape such as /%zz makes decodeURIComponent throw; the path is then looked up as
    // written.
    return path
  }
}

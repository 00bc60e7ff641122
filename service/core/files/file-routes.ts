/*
 * Takes uploads in, hands out short-lived addresses, deletes files and sends their bytes. Who may
 * see a file is settled in `open`, which answers with a signed address; `read` knows no user and
 * goes by that signature alone. A row in the database says which file on the disk is meant, so
 * `remove` and `read` find the row before they touch the bytes.
 */
import { open, rm } from 'node:fs/promises'
import { Readable } from 'node:stream'
import { eq } from 'drizzle-orm'
import { isFileBucket, storageApi } from '#domain/files.ts'
import { denied } from '../access/access.ts'
import { readAllowedFileTypes } from '../access/system-settings.ts'
import { receivedFile } from '../http/receive-form.ts'
import { apart, serve } from '../http/serve.ts'
import { refuse } from '../refusal.ts'
import { apiOrigin, clientOrigins } from '../settings.ts'
import { addressOf, describeFile, type FileRow, findFile, isReleased, mayOpen, pathOf } from './files.ts'
import { isSigned, signedPath } from './signed-path.ts'
import { storeFile } from './store-file.ts'
import { fileLinks, files } from './tables.ts'

export const fileRoutes = serve(storageApi, {
  upload: apart(async ({ body, user, member, service, now, transact }) => {
    const file = receivedFile(body)
    const bucket = body.get('bucket') ?? 'default'
    if (!isFileBucket(bucket)) throw refuse(422, 'VALIDATION_ERROR', '不支持的文件用途，请刷新页面后重试')
    // Cut from the front, so that the extension survives: of 250 characters ending in `.pdf` the
    // last 200 stay.
    const title = file.name.normalize().slice(-200) || '未命名文件'
    const { workspaceId } = member
    const allowedTypes = await transact(readAllowedFileTypes)
    const kept = { workspaceId, createdBy: user.id, bucket, title, received: file, allowedTypes }
    return describeFile(await storeFile(transact, service.settings, kept, now))
  }),

  open: async ({ body, db, user, member, service, http, now }) => {
    const { settings } = service
    const origin = apiOrigin(settings, http.req.url)
    // `findFile` looks at the path alone, so a foreign host with a path like ours has to be turned
    // away here. A bare `/uploads/…` resolves against our own origin.
    const isOurs =
      URL.canParse(body.url, origin) && clientOrigins(settings, origin).has(new URL(body.url, origin).origin)
    const file = isOurs ? await findFile(db, body.url) : undefined
    if (!file) throw refuse(404, 'FILE_NOT_FOUND', '附件不存在或已被删除，请刷新后重试')
    if (!(await mayOpen(db, { user, member }, file))) {
      throw refuse(403, 'FORBIDDEN', '您没有权限打开这个附件，请联系工作区管理员')
    }
    return { url: origin + signedPath(settings, file, now) }
  },

  remove: apart(async ({ query, user, member, service, transact }) => {
    const gone = await transact(async (db) => {
      const file = await findFile(db, addressOf({ bucket: query.bucket, name: query.filename }))
      // Nobody ties a held file to a record.
      const [held] = file ? await db.select().from(files).where(eq(files.id, file.id)).for('update') : []
      if (!held) throw refuse(404, 'FILE_NOT_FOUND', '附件不存在或已被删除，请刷新后重试')
      // For a file without links `mayOpen` would let in the uploader alone, so it is asked only
      // about linked ones.
      const isFree = (await db.$count(fileLinks, eq(fileLinks.fileId, held.id))) === 0
      if (!isFree && !(await mayOpen(db, { user, member }, held))) throw denied('PERMISSION_NOT_GRANTED')
      // True without links; a link whose kind has no `release` counts as still in use.
      if (!(await isReleased(db, held))) {
        throw refuse(409, 'FILE_IN_USE', '其他业务记录或审计快照仍在使用这个文件，不能删除')
      }
      await db.delete(files).where(eq(files.id, held.id))
      return held
    })
    // Only once the row is gone for good: a transaction that fails leaves the bytes in place.
    // `force` accepts a file that is already missing.
    await rm(pathOf(service.settings, gone), { force: true })
    return { success: true }
  }),

  read: apart(async ({ params, query, service, now }) => {
    const { settings, database } = service
    const path = addressOf(params)
    // The signature comes first because the workspace, which decides whose rows the transaction
    // below sees, is taken from the query.
    if (!isSigned(settings, path, query, now)) return sentence('打开附件的链接已过期，请回到原页面重新打开。', 403)
    const file = await database.transact({ workspaceId: query.workspace }, (db) => findFile(db, path))
    // Opened before answering, so that missing bytes give a 404 and not a response that breaks
    // off. The read stream closes the handle when it ends.
    const handle = file && (await open(pathOf(settings, file)).catch(() => undefined))
    if (!file || !handle) return sentence('附件不存在或已被删除。', 404)
    const content = Readable.toWeb(handle.createReadStream()) as ReadableStream<Uint8Array>
    return new Response(content, { headers: headersOf(file) })
  }),
})

/** People open these addresses in a window of their own. */
const sentence = (text: string, status: number): Response =>
  new Response(text, { status, headers: { 'content-type': 'text/plain; charset=utf-8' } })

/**
 * SVG is left out because it can carry scripts.
 */
const pictures = ['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/avif', 'image/bmp']

/** Whatever could run a script under our address is only ever saved. */
function headersOf({ type, title, size }: FileRow): Record<string, string> {
  const isShown = type === 'application/pdf' || pictures.includes(type)
  return {
    'content-type': type.startsWith('text/') ? `${type}; charset=utf-8` : type,
    'content-length': String(size),
    'content-disposition': `${isShown ? 'inline' : 'attachment'}; filename*=UTF-8''${encodeURIComponent(title)}`,
    'cache-control': 'private, max-age=300',
    // Browsers show no PDF in a sandbox.
    ...(type !== 'application/pdf' && { 'content-security-policy': "sandbox; default-src 'none'" }),
  }
}

import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { and, eq, inArray, notInArray, type SQL } from 'drizzle-orm'
import { isFileBucket, type StoredFile } from '#domain/files.ts'
import { can, type Member } from '../access/access.ts'
import type { Db } from '../database/database.ts'
import { insertRows } from '../database/insert-rows.ts'
import { apart } from '../http/serve.ts'
import { job } from '../jobs/jobs.ts'
import { refuse } from '../refusal.ts'
import type { Settings } from '../settings.ts'
import { fileLinks, files } from './tables.ts'

export type FileRow = typeof files.$inferSelect

export const folderOf = ({ DATA_DIR }: Settings, workspaceId: string): string => join(DATA_DIR, 'files', workspaceId)

/** Where the bytes are, for work that reads them. */
export const pathOf = (settings: Settings, { workspaceId, name }: FileRow): string =>
  join(folderOf(settings, workspaceId), name)

export const addressOf = ({ bucket, name }: Pick<FileRow, 'bucket' | 'name'>): string => `/uploads/${bucket}/${name}`

export const describeFile = (file: FileRow): StoredFile => {
  const { id, sha256, title, type, size } = file
  return { url: addressOf(file), fileId: id, sha256, name: title, mimeType: type, sizeBytes: size }
}

export interface FileReader {
  user: { id: string }
  member: Member
}

type MayView = (viewer: FileReader & { db: Db; recordId: string }) => boolean | Promise<boolean>

/** A kind of record that files can belong to. */
export interface FileHolder {
  readonly kind: string
}
interface Holding {
  mayView: MayView
  /** Such a record is somebody's alone: `storage:access` doesn't open its files. */
  isPersonal?: boolean
  /** For records that can go on without a file which only their history knows: false where it is still in use. */
  release?: (held: { db: Db; recordId: string; address: string }) => Promise<boolean>
}
const holders = new Map<string, Holding>()

/** Who may view the record may open its files: `fileHolder('journal_entry', ({ member }) => can(member, 'entries:view'))`. */
export function fileHolder(kind: string, mayView: MayView, more: Omit<Holding, 'mayView'> = {}): FileHolder {
  holders.set(kind, { mayView, ...more })
  return { kind }
}

/** Whether each record that holds the file has let it go. */
export async function isReleased(db: Db, file: FileRow): Promise<boolean> {
  const links = await db.select().from(fileLinks).where(eq(fileLinks.fileId, file.id))
  for (const { kind, recordId } of links) {
    if (!(await holders.get(kind)?.release?.({ db, recordId, address: addressOf(file) }))) return false
  }
  return true
}

/** What no record of the company holds is its uploader's alone. */
export async function mayOpen(db: Db, reader: FileReader, file: FileRow): Promise<boolean> {
  if (file.createdBy === reader.user.id) return true
  const opensAll = can(reader.member, 'storage:access')
  const links = await db.select().from(fileLinks).where(eq(fileLinks.fileId, file.id))
  for (const { kind, recordId } of links) {
    const holder = holders.get(kind)
    if (opensAll && !holder?.isPersonal) return true
    if (await holder?.mayView({ db, ...reader, recordId })) return true
  }
  return false
}

/** Links to records of the company, not to what is somebody's alone. */
export function isOfCompany(): SQL {
  const personal = [...holders].flatMap(([kind, { isPersonal }]) => (isPersonal ? [kind] : []))
  return notInArray(fileLinks.kind, personal)
}

/** The file of an address, where it is open to the reader. */
export async function openFileOf(db: Db, reader: FileReader, address: string): Promise<FileRow | undefined> {
  const file = await findFile(db, address)
  return file && (await mayOpen(db, reader, file)) ? file : undefined
}

const notUsable = () => refuse(422, 'ATTACHMENT_NOT_FOUND', '附件不存在或您无权使用，请重新上传')

/** For work on a file that somebody names. */
export async function usableFile(db: Db, reader: FileReader, address: string): Promise<FileRow> {
  const file = await openFileOf(db, reader, address)
  if (!file) throw notUsable()
  return file
}

/** The file of an address such as records keep; undefined for one of another company. */
export async function findFile(db: Db, address: string): Promise<FileRow | undefined> {
  const { bucket, name } = partsOf(address) ?? {}
  if (!bucket || !name) return undefined
  const [file] = await db
    .select()
    .from(files)
    .where(and(eq(files.bucket, bucket), eq(files.name, name)))
  return file
}

/** What the files of these addresses are called, by themselves and not by whoever names them. */
export async function fileNames(db: Db, addresses: readonly string[]): Promise<(address: string) => string> {
  const nameIn = (address: string) => partsOf(address)?.name ?? ''
  const names = [...new Set(addresses.map(nameIn))]
  const found = names.length > 0 ? await db.select().from(files).where(inArray(files.name, names)) : []
  const titles = new Map(found.map((file) => [file.name, file.title]))
  return (address) => titles.get(nameIn(address)) ?? '已删除的文件'
}

function partsOf(address: string): { bucket: string; name: string } | undefined {
  const here = 'http://here.invalid'
  const path = URL.canParse(address, here) ? new URL(address, here).pathname : ''
  const [, bucket = '', name = ''] = /^\/uploads\/([a-z]+)\/([\da-z.-]+)$/.exec(decoded(path)) ?? []
  return isFileBucket(bucket) ? { bucket, name } : undefined
}

function decoded(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return ''
  }
}

/**
 * Makes these the files of a record, and no others. Nobody gets to see a file by attaching it to a record of their own:
 * what is new must be open to them already.
 */
export async function linkFiles(
  db: Db,
  reader: FileReader,
  { kind }: FileHolder,
  recordId: string,
  addresses: string[],
): Promise<void> {
  const ofRecord = and(eq(fileLinks.kind, kind), eq(fileLinks.recordId, recordId))
  const linked = new Set((await db.select().from(fileLinks).where(ofRecord)).map(({ fileId }) => fileId))
  const wanted = new Set<string>()
  for (const address of addresses) {
    const file = await findFile(db, address)
    if (!file || !(linked.has(file.id) || (await mayOpen(db, reader, file)))) throw notUsable()
    wanted.add(file.id)
  }
  const gone = [...linked].filter((id) => !wanted.has(id))
  if (gone.length > 0) await db.delete(fileLinks).where(and(ofRecord, inArray(fileLinks.fileId, gone)))
  const { workspaceId } = reader.member
  const rows = [...wanted].filter((id) => !linked.has(id)).map((fileId) => ({ workspaceId, fileId, kind, recordId }))
  await insertRows(db, fileLinks, rows)
}

/** For a record that is deleted. Its files open for nobody through it any more; those of no other record go in time. */
export const unlinkFiles = (db: Db, { kind }: FileHolder, recordId: string) =>
  db.delete(fileLinks).where(and(eq(fileLinks.kind, kind), eq(fileLinks.recordId, recordId)))

/** Rows go with their company by themselves; this removes what stands on the disk. */
export const removeFilesOfCompany = job<{ workspaceId: string }>(
  'files of a removed company',
  apart(({ input, service }) => rm(folderOf(service.settings, input.workspaceId), { recursive: true, force: true })),
)

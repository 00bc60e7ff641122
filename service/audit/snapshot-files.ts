/*
 * Writes the files of a snapshot, each once and read-only. `writeTable` fetches a query's rows
 * through a cursor and hands them as CSV lines to `writeSealed`, which hashes and counts the same
 * bytes that it appends. So a big table passes through memory in batches. The folder has to be
 * emptied beforehand, since a name that is already taken makes the writing fail.
 */
import { createHash } from 'node:crypto'
import { mkdir, open, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { type SQL, sql } from 'drizzle-orm'
import { csvLine, csvMark } from '#domain/table-files/csv.ts'
import type { Db } from '../core/database/database.ts'
import { folderOf } from '../core/files/files.ts'
import type { Settings } from '../core/settings.ts'

/** What becomes one file of a snapshot; the columns that `rows` selects are named as people read them. */
export interface SnapshotTable {
  /**
   * Becomes the file's name, with `.csv` behind it, and the `type` of what was written.
   */
  name: string
  rows: SQL
}

export interface WrittenFile {
  name: string
  type: string
  rowCount: number | null
  /**
   * In bytes, not characters: 元 counts as three.
   */
  size: number
  sha256: string
}

export const snapshotFolder = (settings: Settings, workspaceId: string, snapshotId: string): string =>
  join(folderOf(settings, workspaceId), 'snapshots', snapshotId)

/** An empty folder, also where an earlier try has left something behind. */
export async function emptyFolder(path: string): Promise<void> {
  await rm(path, { recursive: true, force: true })
  await mkdir(path, { recursive: true })
}

const rowsAtOnce = 2000

export async function writeTable(db: Db, folder: string, { name, rows }: SnapshotTable): Promise<WrittenFile> {
  let rowCount = 0
  async function* lines(): AsyncGenerator<string> {
    // A cursor like this lives only inside a transaction, so `db` has to be in one. It is closed
    // at the end because the next table declares one of the same name.
    await db.execute(sql`declare copied cursor for ${rows}`)
    for (let isFirst = true; ; isFirst = false) {
      const { rows: found, fields } = await db.execute<Record<string, string | number | null>>(
        sql.raw(`fetch ${rowsAtOnce} from copied`),
      )
      // The columns' names come with the first batch even when it has no rows, so an empty table
      // still gets its heading.
      if (isFirst) yield csvMark + csvLine(fields.map((field) => field.name))
      yield found.map((row) => csvLine(Object.values(row))).join('')
      rowCount += found.length
      if (found.length < rowsAtOnce) break
    }
    await db.execute(sql`close copied`)
  }
  const written = await writeSealed(folder, `${name}.csv`, lines())
  // `rowCount` is complete only here, after `writeSealed` has drawn the last line out of the
  // generator.
  return { ...written, type: name, rowCount }
}

/** Its checksum comes from what was written, and nobody writes into it later. */
export async function writeSealed(
  folder: string,
  name: string,
  texts: AsyncIterable<string> | Iterable<string>,
): Promise<Pick<WrittenFile, 'name' | 'size' | 'sha256'>> {
  // `wx` fails if the file exists. The mode lets its owner do no more than read, yet this handle
  // may still write.
  const file = await open(join(folder, name), 'wx', 0o400)
  try {
    const hash = createHash('sha256')
    let size = 0
    for await (const text of texts) {
      const bytes = Buffer.from(text)
      hash.update(bytes)
      size += bytes.length
      await file.appendFile(bytes)
    }
    // The bytes are on the disk before their checksum is given out.
    await file.sync()
    return { name, size, sha256: hash.digest('hex') }
  } finally {
    await file.close()
  }
}

import { type DBSchema, openDB } from 'idb'
import { KEPT_FILES } from './kept-drafts.ts'

interface KeptFile {
  id: string
  name: string
  type: string
  bytes: ArrayBuffer
  keptAt: number
}

interface FilesSchema extends DBSchema {
  files: { key: string; value: KeptFile }
}

const longestKept = 30 * 24 * 3600 * 1000

/** A browser may refuse its storage; a file then lives as long as its page. */
const inMemory = new Map<string, File>()

/** Never left open, so that a sign-out can delete it at once. */
async function inStorage<Result>(act: (files: Awaited<ReturnType<typeof open>>) => Promise<Result>) {
  try {
    const database = await open()
    return await act(database).finally(() => database.close())
  } catch (error) {
    console.warn('[Drafts] Files can’t be kept:', error)
    return undefined
  }
}

const open = () =>
  openDB<FilesSchema>(KEPT_FILES, 1, {
    upgrade: (database) => void database.createObjectStore('files', { keyPath: 'id' }),
  })

/** Keeps a file of a draft until the service has it, also when the system ends the page. */
export async function keepFile(id: string, file: File): Promise<void> {
  inMemory.set(id, file)
  const bytes = await file.arrayBuffer()
  await inStorage(async (database) => {
    const now = Date.now()
    // Of drafts that were given up.
    for (const { id, keptAt } of await database.getAll('files'))
      if (keptAt < now - longestKept) await database.delete('files', id)
    await database.put('files', { id, name: file.name, type: file.type, bytes, keptAt: now })
  })
}

export async function keptFile(id: string): Promise<File | undefined> {
  const known = inMemory.get(id)
  if (known) return known
  const found = await inStorage((database) => database.get('files', id))
  if (!found) return undefined
  const file = new File([found.bytes], found.name, { type: found.type })
  inMemory.set(id, file)
  return file
}

export async function dropFile(id: string): Promise<void> {
  inMemory.delete(id)
  await inStorage((database) => database.delete('files', id))
}

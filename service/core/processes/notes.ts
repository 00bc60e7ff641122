import cluster from 'node:cluster'
import { closeSync, openSync, readSync, rmSync, writeSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newId } from '../ids.ts'

/** Under this number a process finds the file in which it notes what it works on. */
export const ownNote = 4

/** Once a process has halted, only its parent can tell what it was working on. */
export function noteUnderWay(causes: readonly string[]): void {
  if (!cluster.isWorker) return
  try {
    writeSync(ownNote, `${causes.join()}\n`, 0)
  } catch {
    // On a full disk people can still be answered.
  }
}

/** The file has no name and goes with whoever holds it. */
export function openNote() {
  const path = join(tmpdir(), `zelmora-${newId()}`)
  const file = openSync(path, 'wx+', 0o600)
  rmSync(path)
  const read = (): string[] => {
    // However many there are, the first of them tell enough.
    const text = Buffer.alloc(10_000)
    const [noted = ''] = text.toString('utf8', 0, readSync(file, text, 0, text.length, 0)).split('\n')
    return noted.split(',')
  }
  return { file, read, close: () => closeSync(file) }
}

import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export interface Store<T> {
  read: () => T
  write: (value: T) => void
}

/** A value in a file that only its owner may read; half a write never replaces it. */
export function storeIn<T>(folder: string, name: string, empty: T): Store<T> {
  const path = join(folder, `${name}.json`)
  return {
    read: () => {
      try {
        return JSON.parse(readFileSync(path, 'utf8'))
      } catch {
        return empty
      }
    },
    write: (value) => {
      mkdirSync(folder, { recursive: true, mode: 0o700 })
      writeFileSync(`${path}.new`, JSON.stringify(value, undefined, 2), { mode: 0o600 })
      renameSync(`${path}.new`, path)
    },
  }
}

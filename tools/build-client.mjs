/*
 * Builds the client only when its inputs have changed: a SHA-256 over source files and VITE_
 * variables is compared with the one stored beside the last build.
 */
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { root, run } from './setup.mjs'

const sources = ['client', 'domain', 'assets', 'tools', 'vite.config.ts', 'package.json', 'package-lock.json']
const mark = join(root, '.build/client/made-of')

const filesIn = (path) =>
  statSync(join(root, path)).isDirectory()
    ? readdirSync(join(root, path), { recursive: true, withFileTypes: true })
        .filter((entry) => entry.isFile() && !entry.name.includes('.test.'))
        .map(({ parentPath, name }) => join(parentPath, name))
    : [join(root, path)]

/** Changes with every file and setting that the client is built from. */
function inputs() {
  const hash = createHash('sha256')
  // Sorting makes the hash independent of the order in which folders are listed, and cutting off
  // the root keeps it the same for a checkout elsewhere.
  for (const path of sources.flatMap(filesIn).sort()) hash.update(path.slice(root.length)).update(readFileSync(path))
  for (const name of Object.keys(process.env).sort()) {
    if (name.startsWith('VITE_')) hash.update(`${name}=${process.env[name]}`)
  }
  return hash.digest('hex')
}

/** Every build empties its folder, so the mark tells of what stands there. */
export function buildClient() {
  const present = inputs()
  if (existsSync(mark) && readFileSync(mark, 'utf8') === present) return
  run('npx', ['vite', 'build', '--logLevel', 'warn'])
  // Comes after the build, since a mark written before would be deleted with the old files.
  writeFileSync(mark, present)
}

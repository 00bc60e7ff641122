/*
 * Builds the client and the service with Vite, each only if a hash of its inputs differs from the
 * mark left in its output folder. Both go through one function and differ in folder, sources and
 * options, so they can run side by side.
 */
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { root, runBeside } from './setup.mjs'

const filesIn = (path) =>
  statSync(join(root, path)).isDirectory()
    ? readdirSync(join(root, path), { recursive: true, withFileTypes: true })
        .filter((entry) => entry.isFile() && !entry.name.includes('.test.'))
        .map(({ parentPath, name }) => join(parentPath, name))
    : [join(root, path)]

/** Changes with every file and setting that something is built from. */
function inputs(sources) {
  const hash = createHash('sha256')
  for (const path of sources.flatMap(filesIn).sort()) hash.update(path.slice(root.length)).update(readFileSync(path))
  for (const name of Object.keys(process.env).sort()) {
    if (name.startsWith('VITE_')) hash.update(`${name}=${process.env[name]}`)
  }
  return hash.digest('hex')
}

/** Every build empties its folder, so the mark tells of what stands there. */
export async function buildUnlessThere(folder, sources, ...options) {
  const mark = join(root, folder, 'made-of')
  // What both builds share is added here, so a change in any of it rebuilds both; callers name
  // only what is their own.
  const present = inputs([...sources, 'domain', 'tools', 'package.json', 'package-lock.json'])
  if (existsSync(mark) && readFileSync(mark, 'utf8') === present) return
  await runBeside('npx', ['vite', 'build', '--logLevel', 'warn', ...options])
  writeFileSync(mark, present)
}

const buildClient = () => buildUnlessThere('.build/client', ['client', 'assets', 'vite.config.ts'])
export const buildService = () =>
  buildUnlessThere('.build/service', ['service'], '--config', 'tools/service.vite.config.ts')

export const builtService = join(root, '.build/service/main.js')

/**
 * Rejects as soon as either build fails, without waiting for the other to end.
 */
export const buildProduct = () => Promise.all([buildClient(), buildService()])

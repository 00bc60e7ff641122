import { execFileSync } from 'node:child_process'
import { existsSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { buildProduct } from '../tools/build.mjs'
import { runService } from '../tools/run-service.ts'
import { root } from '../tools/setup.mjs'
import { buildClients } from './clients.ts'
import { buildCommands } from './commands.ts'

/** Goes with the built service, so a changed one starts anew. */
const kept = join(root, '.build/service/first-start')

/** Builds what the tests open, and starts the product once, since making a database takes longer than copying it. */
export const buildAll = () => Promise.all([buildClients(), buildCommands(), buildProduct().then(startOnce)])

async function startOnce(): Promise<void> {
  if (existsSync(kept)) return
  const half = `${kept}-half`
  rmSync(half, { recursive: true, force: true })
  const service = await runService({ DATA_DIR: half, PORT: '0' })
  await service.stop()
  renameSync(half, kept)
}

/** Fills a folder with the data of a product that nobody has used yet. */
export const fillFromFirstStart = (folder: string): void => {
  execFileSync('cp', ['-a', `${kept}/.`, folder])
}

import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { buildUnlessThere } from '../tools/build.mjs'
import { root } from '../tools/setup.mjs'
import type { Product } from './product.ts'

export const commandFolder = join(root, '.build/commands')

/** From their sources they load a thousand modules each time, which takes longer than most tests. */
export const buildCommands = () => {
  const config = 'e2e/commands.vite.config.ts'
  return buildUnlessThere('.build/commands', ['service', 'e2e/commands.ts', config], '--config', config)
}

/** Runs `npm run operator` or `npm run seed` for the product, and gives what it tells. */
export async function runCommand(name: 'operator' | 'seed', { folder }: Product, ...words: string[]): Promise<string> {
  const env = { ...process.env, DATA_DIR: folder }
  const { stdout } = await promisify(execFile)(process.execPath, [join(commandFolder, `${name}.js`), ...words], { env })
  return stdout
}

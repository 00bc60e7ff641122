import { join } from 'node:path'
import { buildUnlessThere } from '../tools/build.mjs'
import { root } from '../tools/setup.mjs'

export const productDomain = 'zelmora.localhost'

export const folderOf = (client: string): string => join(root, '.build/clients', client)

/** Builds the clients that some tests open in place of the product's own, once for all of them. */
export const buildClients = () =>
  Promise.all(
    ['gallery', 'sites', 'desktop'].map((client) => {
      const config = 'e2e/clients.vite.config.ts'
      const sources = ['client', 'assets', 'vite.config.ts', 'e2e/clients.ts', config]
      return buildUnlessThere(`.build/clients/${client}`, sources, '--config', config, '--mode', client)
    }),
  )

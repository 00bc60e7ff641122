import { defineConfig, mergeConfig } from 'vite'
import product from '../vite.config.ts'
import { clients, folderOf } from './clients.ts'

/** The mode says which of the clients is built. */
export default defineConfig(({ mode }) => {
  const { settings, build } = clients[mode] ?? {}
  Object.assign(process.env, settings)
  return mergeConfig(product, { build: { ...build, outDir: folderOf(mode) } })
})

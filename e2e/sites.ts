import { spawnSync } from 'node:child_process'
import { expect } from '@playwright/test'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { root } from '../tools/setup.mjs'
import { type Product, test } from './product.ts'

const domain = 'zelmora.localhost'
/** A client that knows all sites. */
function buildClient(outDir: string): void {
  const env = { ...process.env, VITE_PRODUCT_DOMAIN: domain, VITE_CONTACT_MAIL: 'hello@example.com' }
  // With a folder of its own, no other build is in the way.
  const command = ['vite', 'build', '--logLevel', 'warn', '--outDir', outDir, '--emptyOutDir', '--bypass-lock']
  expect(spawnSync('npx', command, { cwd: root, env, stdio: 'inherit' }).status).toBe(0)
}

/** For a file whose tests open the sites: they run one after the other, so that the client is built but once. */
export function withSites() {
  test.describe.configure({ mode: 'default' })
  const client = temporaryFolder('sites-client')
  test.beforeAll(() => buildClient(client.path))
  test.afterAll(client.remove)

  /** The same product at one address for each site, all on this machine. */
  return async (product: Product) => {
    await product.restart({ CLIENT_DIR: client.path, COOKIE_DOMAIN: domain, HELP_HOST: `docs.${domain}` })
    const { port } = new URL(product.url)
    return (name: string) => `http://${name && `${name}.`}${domain}:${port}`
  }
}

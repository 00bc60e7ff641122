import { folderOf, productDomain } from './clients.ts'
import type { Product } from './product.ts'

/** Starts the product again with one address for each site, all on this machine. */
export async function openSites(product: Product): Promise<(site: string) => string> {
  const settings = { CLIENT_DIR: folderOf('sites'), COOKIE_DOMAIN: productDomain, HELP_HOST: `docs.${productDomain}` }
  await product.restart(settings)
  const { port } = new URL(product.url)
  return (site) => `http://${site && `${site}.`}${productDomain}:${port}`
}

import type { LandingSiteKey } from '../regions/entry-links.ts'
import type { DemoShellConfig } from './records.ts'

const catalogues: Record<LandingSiteKey, () => Promise<DemoShellConfig>> = {
  main: async () => (await import('./main-site/config.ts')).MainDemoConfig,
  us: async () => (await import('./markets/us.ts')).UsDemoConfig,
  hk: async () => (await import('./markets/hk.ts')).HkDemoConfig,
  mo: async () => (await import('./markets/mo.ts')).MoDemoConfig,
}

const fetched = new Map<LandingSiteKey, Promise<DemoShellConfig>>()

/** What a site's demo shows. Visitors fetch that of their own site alone. */
export function demoConfigFor(site: LandingSiteKey): Promise<DemoShellConfig> {
  const config = fetched.get(site) ?? catalogues[site]()
  fetched.set(site, config)
  return config
}

import type { DemoShellConfig, DemoSiteKey } from './records.ts'

const configs: Record<DemoSiteKey, () => Promise<DemoShellConfig>> = {
  main: async () => (await import('./main-site/config.ts')).MainDemoConfig,
  us: async () => (await import('./markets/us.ts')).UsDemoConfig,
  hk: async () => (await import('./markets/hk.ts')).HkDemoConfig,
  mo: async () => (await import('./markets/mo.ts')).MoDemoConfig,
}

/** What a site's demo shows. Visitors fetch that of their own site alone. */
export const demoConfigFor = (site: DemoSiteKey): Promise<DemoShellConfig> => configs[site]()

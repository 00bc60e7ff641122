/*
 * Loads the two interactive parts of a site's pages, the hero preview and the product demo, only
 * when they are drawn. For each site there is a lazy component that fetches its script and its
 * config together. HeroPreview and ProductDemo pick theirs by site key and hold its room open
 * meanwhile.
 */
import { Suspense, useSyncExternalStore } from 'react'
import { demoConfigFor } from './demo/demo-config-for.ts'
import type { DemoSiteKey } from './demo/records.ts'
import { laterPart } from './landing/later-part.tsx'

const calm = '(prefers-reduced-motion: reduce)'
/**
 * Stands outside the hook so that it stays the same function; a new one on each render would make
 * React subscribe anew.
 */
const followCalm = (tell: () => void) => {
  const query = matchMedia(calm)
  query.addEventListener('change', tell)
  return () => query.removeEventListener('change', tell)
}
const useReducedMotion = () => useSyncExternalStore(followCalm, () => matchMedia(calm).matches)

/**
 * The components are made once per site as the module loads. Made during a render, they would be
 * new types each time and lose their state.
 */
const forEachSite = <Part,>(partOf: (site: DemoSiteKey) => Part): Record<DemoSiteKey, Part> => ({
  main: partOf('main'),
  us: partOf('us'),
  hk: partOf('hk'),
  mo: partOf('mo'),
})

// The scripts come together with what the visitor's own site shows, and with nothing of the others.
const previews = forEachSite((site) =>
  laterPart(async () => {
    // Not awaited here, so that the config is fetched alongside the script and not after it.
    const module = import('./demo/shells/hero-app-preview.tsx')
    const [{ HeroAppPreview }, config] = await Promise.all([module, demoConfigFor(site)])
    return () => <HeroAppPreview reduceMotion={useReducedMotion()} config={config} />
  }),
)
const demos = forEachSite((site) =>
  laterPart(async () => {
    const module = import('./demo/shells/product-experience-demo.tsx')
    const [{ ProductExperienceDemo }, config] = await Promise.all([module, demoConfigFor(site)])
    return () => <ProductExperienceDemo siteKey={site} config={config} />
  }),
)

interface DemoPartProps {
  siteKey: DemoSiteKey
}

/** For the hero, which keeps its place free. */
export function HeroPreview({ siteKey }: DemoPartProps) {
  const Preview = previews[siteKey]
  return (
    <div className="relative min-h-[31rem]">
      <Suspense>
        <Preview />
      </Suspense>
    </div>
  )
}

/** The demo to click through, without a title: that is the page's. */
export function ProductDemo({ siteKey }: DemoPartProps) {
  // Suspense has no fallback, so the minimum heights alone keep what follows from jumping.
  const Demo = demos[siteKey]
  return (
    <div className="min-h-[41.625rem] md:min-h-[39.875rem] xl:min-h-[39.25rem]">
      <Suspense>
        <Demo />
      </Suspense>
    </div>
  )
}

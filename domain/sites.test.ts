/*
 * Checks which site and policy a host leads to, which paths a policy lets through, and how
 * settings shape addresses, with a registry built for each kind of deployment.
 */
import { expect, test } from 'vitest'
import { siteRegistry } from './sites.ts'

const sites = siteRegistry({ productDomain: 'example.com', appHost: 'work.example.com' })

// Names are compared whole, so a longer name that merely begins with a known host matches nothing.
// `ao` is a second address of `mo`, and `law` has a policy without being a regional site.
test.each([
  ['work.example.com', null, 'main'],
  [' HK.Example.com ', 'hk', 'hk'],
  ['us.example.com', 'us', 'us'],
  ['mo.example.com', 'mo', 'mo'],
  ['ao.example.com', 'mo', 'mo'],
  ['law.example.com', null, 'law'],
  ['example.com', null, null],
  ['docs.example.com', null, null],
  ['hk.example.com.evil.net', null, null],
  ['localhost', null, null],
  ['', null, null],
])('%j is the regional site %s and follows the policy %s', (host, site, policy) => {
  expect(sites.regionalSiteForHost(host)?.key ?? null).toBe(site)
  expect(sites.sitePolicyForHost(host)?.key ?? null).toBe(policy)
})

test('a regional site keeps to its own pages', () => {
  const allows = (host: string, path: string) => sites.sitePolicyForHost(host)?.allowsRoute(path)
  // `/agent` is allowed only exactly, while `/reports` also admits what follows it.
  expect(['/agent', '/agent/x', '/reports/1', '/us-tax'].map((path) => allows('hk.example.com', path))).toEqual([
    true,
    false,
    true,
    false,
  ])
  expect(allows('us.example.com', '/us-tax/intake')).toBe(true)
  expect(allows('work.example.com', '/anything')).toBe(true)
})

test('scheme and ports follow the settings, and hosts are still told by name alone', () => {
  expect([sites.SiteHosts.app.origin, sites.RegionalSites.hk.origin]).toEqual([
    'https://work.example.com',
    'https://hk.example.com',
  ])
  // Two hosts bring ports of their own; the others share 5173.
  const local = siteRegistry({
    productDomain: 'zelmora.localhost',
    scheme: 'http',
    port: '5173',
    apiHost: 'api.zelmora.localhost:8787',
    appHost: 'Work.zelmora.localhost:5174',
  })
  expect([local.SiteHosts.website, local.SiteHosts.api, local.RegionalSites.us].map(({ origin }) => origin)).toEqual([
    'http://zelmora.localhost:5173',
    'http://api.zelmora.localhost:8787',
    'http://us.zelmora.localhost:5173',
  ])
  // Found without its port and in small letters, though the setting has both a port and a capital.
  expect(local.sitePolicyForHost('work.zelmora.localhost')?.key).toBe('main')
})

test('without a product domain there is a single host, and nothing matches by accident', () => {
  const single = siteRegistry({ productDomain: '' })
  // `us.` and `ao.` are what joining a label to an empty domain would yield.
  for (const host of ['', 'localhost', 'us.', 'ao.']) {
    expect([single.regionalSiteForHost(host), single.sitePolicyForHost(host)]).toEqual([null, null])
  }
  expect(single.SiteHosts.website.origin).toBe('')
})

const sites: readonly string[] = ['cn', 'hk', 'mo', 'us']
const siteByHost: Readonly<Record<string, string>> = { us: 'us', hk: 'hk', mo: 'mo', ao: 'mo' }

/** By the company's jurisdiction; without one, by the address at which the product is open. */
export function agentSiteKey(jurisdiction: string | null | undefined, hostname = ''): string {
  const site = jurisdiction?.toLowerCase() ?? ''
  if (sites.includes(site)) return site
  const [first = '', ...rest] = hostname.toLowerCase().split('.')
  return (rest.length > 0 && siteByHost[first]) || 'cn'
}

import { lookup as lookUp } from 'node:dns'
import { BlockList, isIPv4, type LookupFunction } from 'node:net'

/** Whatever isn't the open internet: our own machine and network, and ranges kept for other uses. */
const inner = new BlockList()
const innerRanges = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.0.2.0', 24],
  ['192.88.99.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['198.51.100.0', 24],
  ['203.0.113.0', 24],
  ['224.0.0.0', 3],
] as const
for (const [network, prefix] of innerRanges) inner.addSubnet(network, prefix, 'ipv4')

/** Of IPv6 only the open range counts, without what leads back to an IPv4 address or is kept for examples. */
const open = new BlockList()
open.addSubnet('2000::', 3, 'ipv6')
for (const [network, prefix] of [
  ['2001::', 23],
  ['2001:db8::', 32],
  ['2002::', 16],
] as const)
  inner.addSubnet(network, prefix, 'ipv6')

export const isPublicAddress = (address: string): boolean =>
  isIPv4(address) ? !inner.check(address, 'ipv4') : open.check(address, 'ipv6') && !inner.check(address, 'ipv6')

/**
 * Finds a host's addresses for a connection, which then goes to the very address that was checked here. A name with a
 * single inner address leads nowhere.
 */
export const publicLookup =
  (find: typeof lookUp): LookupFunction =>
  (host, options, callback) =>
    find(host, { ...options, all: true }, (error, addresses) => {
      const [first] = addresses ?? []
      if (error || !first) return callback(error ?? new Error(`${host} has no address`), '', 0)
      if (!addresses.every(({ address }) => isPublicAddress(address)))
        return callback(new Error(`${host} leads to an inner network`), '', 0)
      // Node asks for all of them when it tries several at once.
      if (options.all) return callback(null, addresses)
      callback(null, first.address, first.family)
    })

export const lookUpPublic = publicLookup(lookUp)

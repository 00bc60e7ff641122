import { BlockList, isIPv4 } from 'node:net'
import { isAllowListEntry } from '#domain/account/allow-list.ts'

const loopback = ['::1', 'localhost']

/** Entries are IPv4 addresses, ranges, or the machine itself; an entry that can't be read lets nobody in. */
export function isAllowedAddress(address: string, entries: string[]): boolean {
  const list = new BlockList()
  for (const entry of entries.filter(isAllowListEntry)) {
    const [network = '', prefix = '32'] = entry.split('/')
    if (loopback.includes(entry)) {
      list.addSubnet('127.0.0.0', 8, 'ipv4')
      list.addAddress('::1', 'ipv6')
    } else list.addSubnet(network, Number(prefix), 'ipv4')
  }
  const plain = address.replace(/^::ffff:/i, '')
  return list.check(plain, isIPv4(plain) ? 'ipv4' : 'ipv6')
}

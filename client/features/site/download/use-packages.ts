import { useEffect, useState } from 'react'
import { apiUrl } from '#client/core/settings.ts'
import { DownloadChannels } from './channels.ts'

const patience = 10_000

/** The same files lie under every host of the product; the service's own is the one that every page may ask. */
const ask = (path: string, method: string) =>
  fetch(apiUrl(path), { method, cache: 'no-store', signal: AbortSignal.timeout(patience) })

async function readChecksum(file: string): Promise<string | undefined> {
  const answer = await ask(`${file}.sha256`, 'GET')
  const [checksum = ''] = answer.ok ? (await answer.text()).trim().split(/\s+/) : []
  return /^[\da-f]{64}$/i.test(checksum) ? checksum : undefined
}

export interface Package {
  /** The operator hasn't put it there yet. While nobody knows, its link stays. */
  isMissing?: boolean
  checksum?: string | undefined
}

const closed = Object.fromEntries(
  DownloadChannels.filter(({ href }) => !href).map(({ id }) => [id, { isMissing: true }]),
)

/** What is known of the packages that the operator offers, by channel. */
export function usePackages(): Readonly<Record<string, Package>> {
  const [packages, setPackages] = useState<Record<string, Package>>(closed)
  useEffect(() => {
    let isWanted = true
    const know = (id: string, more: Package) => {
      if (isWanted) setPackages((known) => ({ ...known, [id]: { ...known[id], ...more } }))
    }
    for (const { id, file } of DownloadChannels) {
      if (!file) continue
      const unknown = () => undefined
      ask(file, 'HEAD').then(({ status }) => know(id, { isMissing: status === 404 }), unknown)
      readChecksum(file).then((checksum) => know(id, { checksum }), unknown)
    }
    return () => {
      isWanted = false
    }
  }, [])
  return packages
}

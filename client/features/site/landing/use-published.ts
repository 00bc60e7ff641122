import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { CachePolicies } from '#client/core/cache/client.ts'
import { apiUrl } from '#client/core/settings.ts'
import type { LandingPageContent } from '#domain/admin/content/landing.ts'
import { publishedKey } from './published-key.ts'

/** What operators have written for the front page; until it is there, and without it, the page has words of its own. */
export const usePublicLandingContent = () =>
  useQuery({
    queryKey: publishedKey,
    queryFn: async ({ signal }): Promise<LandingPageContent> => {
      // Neither a session nor a company belongs to what everybody may read.
      const response = await fetch(apiUrl('/api/public/landing-page'), { signal, credentials: 'omit' })
      if (!response.ok) throw new Error('Failed to fetch landing page content')
      return response.json()
    },
    ...CachePolicies.MEDIUM,
  })

/** Draws nothing: it hands on what has been read, so that the headline needn't wait for the means to read it. */
export function Published({ onRead }: { onRead: (content: LandingPageContent) => void }) {
  const { data } = usePublicLandingContent()
  useEffect(() => {
    if (data) onRead(data)
  }, [data, onRead])
  return null
}

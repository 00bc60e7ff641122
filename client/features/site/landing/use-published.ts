import { useQuery } from '@tanstack/react-query'
import { CachePolicies } from '#client/core/cache/client.ts'
import { apiUrl } from '#client/core/settings.ts'
import type { LandingPageContent } from '#domain/admin/content/landing.ts'

/** What operators have written for the front page; until it is there, and without it, the page has words of its own. */
export const usePublicLandingContent = () =>
  useQuery({
    queryKey: ['public', 'landing-page'],
    queryFn: async ({ signal }): Promise<LandingPageContent> => {
      // Neither a session nor a company belongs to what everybody may read.
      const response = await fetch(apiUrl('/api/public/landing-page'), { signal, credentials: 'omit' })
      if (!response.ok) throw new Error('Failed to fetch landing page content')
      return response.json()
    },
    ...CachePolicies.MEDIUM,
  })

/*
 * Declares the two endpoints that take measurements from pages: loading speed from anyone, and
 * named events from those who may send them. Both stay out of the log and reply with nothing.
 */
import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'

/**
 * Bounds the free text, since `webVital` accepts it from callers who aren't signed in.
 */
const Text = z.string().max(60)
const Address = z.string().max(600)

export const usageApi = {
  /** How fast a page was for somebody; sent while the page goes away, so without a token. */
  webVital: endpoint('POST /api/web-vitals', 'anyone', {
    body: z.object({
      name: z.enum(['CLS', 'INP', 'LCP', 'FCP', 'TTFB']),
      value: z.number(),
      rating: z.enum(['good', 'needs-improvement', 'poor']),
      delta: z.number(),
      id: Text,
      navigationType: Text,
      url: Address,
      referrer: Address.optional(),
      ts: z.number(),
    }),
    isLogged: false,
    reply: reply<undefined>(),
  }),
  event: endpoint('POST /api/analytics', 'analytics:track', {
    body: z.object({
      event_name: z.enum(['global_search_click']),
      metadata: z.record(z.string().max(40), z.union([z.string().max(100), z.number(), z.boolean()])).default({}),
    }),
    largestBody: 2048,
    isLogged: false,
    reply: reply<undefined>(),
  }),
}

import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'

export const RegionLevels = ['province', 'prefecture', 'county', 'sub_district'] as const
export type RegionLevel = (typeof RegionLevels)[number]

export interface RegionNode {
  code: string
  name: string
  level: RegionLevel
  /** The full name from the province down. Found by search, or the end of its branch, a region can be taken as it is. */
  path?: string
}

export const regionsApi = {
  children: endpoint('GET /api/regions/children', 'signed-in', {
    query: z.object({ parent_code: z.string().max(12).optional() }),
    reply: reply<{ items: RegionNode[] }>(),
  }),
  search: endpoint('GET /api/regions/search', 'signed-in', {
    query: z.object({ q: z.string().trim().max(50) }),
    reply: reply<{ items: RegionNode[] }>(),
  }),
}

/** Places whose policies a company may choose to follow. */
export const policyLocationsApi = {
  list: endpoint('GET /api/compliance-qa/locations', 'signed-in', {
    reply: reply<{ locations: { code: string; label: string }[] }>(),
  }),
}

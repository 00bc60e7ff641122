/*
 * Serves the tree of regions, a search in it and the list of policy locations, all from data in
 * memory.
 */
import { policyLocationsApi, regionsApi } from '#domain/regions/api.ts'
import { Regions } from '#domain/regions/index.ts'
import { serve } from '../core/http/serve.ts'
import { regionChildren, searchRegions } from './divisions.ts'

/** A municipality is province and city at once and is offered once. */
const places = [...new Map(Regions.map(({ code, label }) => [code, { code, label }])).values()]

export const regionRoutes = [
  ...serve(regionsApi, {
    // Without a parent code these are the top divisions; an unknown code gives an empty list.
    children: ({ query }) => ({ items: regionChildren(query.parent_code) }),
    search: ({ query }) => ({ items: searchRegions(query.q) }),
  }),
  ...serve(policyLocationsApi, { list: () => ({ locations: places }) }),
]

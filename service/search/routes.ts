import { searchApi } from '#domain/search/api.ts'
import { can } from '../core/access/access.ts'
import { type Served, serve } from '../core/http/serve.ts'
import type { Searchable } from './searchable.ts'

/** Asks each area that the caller may read; the others are left out, which tells nobody what they hold. */
export const searchRoutes = (searchables: Searchable[]): Served[] =>
  serve(searchApi, {
    query: async ({ db, query, member, user }) => {
      const names = query.types?.split(',')
      const asked = searchables.filter(
        ({ type, permission }) =>
          (!names || names.includes(type)) && [permission].flat().some((code) => can(member, code)),
      )
      const wanted = { text: query.q, limit: query.limit, member, user }
      const groups = await Promise.all(
        asked.map(async ({ type, find }) => ({
          type,
          results: (await find(db, wanted)).map((hit) => ({ ...hit, type })),
        })),
      )
      return { groups: groups.filter(({ results }) => results.length > 0) }
    },
  })

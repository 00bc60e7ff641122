/*
 * Declares the calls that list, add, change and deactivate the people paid for single pieces of
 * work, each with the right it needs. Adding and changing share one body schema, so both apply the
 * same checks; a change also carries seen. Deactivating uses DELETE but still answers with the
 * person.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { PageSize } from '../../inputs.ts'
import { Seen } from '../../seen.ts'
import { NewLaborPerson } from './inputs.ts'

/** Somebody whom the company pays for single pieces of work. */
export interface LaborPerson extends NewLaborPerson {
  id: string
  status: 'active' | 'inactive'
}

/**
 * Used for the page size as well as for the endpoint's own row limit, so that the two can't drift
 * apart.
 */
const mostPersons = 500

export const laborPersonsApi = {
  list: endpoint('GET /api/labor-persons', 'classified_income:view', {
    query: z.object({
      status: z.enum(['active', 'inactive']).optional(),
      page_size: PageSize(mostPersons, mostPersons),
    }),
    mostRows: mostPersons,
    reply: reply<{ records: LaborPerson[] }>(),
  }),
  create: endpoint('POST /api/labor-persons', 'classified_income:manage', {
    act: ['create', 'labor_person'],
    body: NewLaborPerson,
    reply: reply<LaborPerson>(),
  }),
  /** Whatever was missing, or has changed. */
  update: endpoint('PATCH /api/labor-persons/:id', 'classified_income:manage', {
    act: ['update', 'labor_person'],
    body: NewLaborPerson.extend({ seen: Seen }),
    reply: reply<LaborPerson>(),
  }),
  /** What they were paid stays. */
  deactivate: endpoint('DELETE /api/labor-persons/:id', 'classified_income:configure', {
    act: ['cancel', 'labor_person'],
    reply: reply<LaborPerson>(),
  }),
}

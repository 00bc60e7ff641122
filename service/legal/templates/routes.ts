/*
 * Serves the contract templates: lists them and the optional clauses, checks what was filled in,
 * and writes the finished contract with its warnings. Validating and generating look up the
 * template and its faults in the same way, so what one reports the other refuses. Nothing is
 * stored here; the database is asked just for the company's jurisdiction.
 */
import { accountingDay } from '#domain/dates.ts'
import { contractTemplatesApi } from '#domain/legal/templates/api.ts'
import { contractLines, faultsIn, textOfLines } from '#domain/legal/templates/compose.ts'
import type { ContractTemplate } from '#domain/legal/templates/template.ts'
import { companyJurisdiction } from '../../core/companies/jurisdiction.ts'
import { serve } from '../../core/http/serve.ts'
import { notFound, refuse } from '../../core/refusal.ts'
import { clauses, templates } from './library/index.ts'
import { warningsOf } from './warnings.ts'

function findTemplate(wanted: string): ContractTemplate {
  const template = templates.find(({ id }) => id === wanted)
  if (!template) throw notFound('合同模板')
  return template
}

/** Those for one type of contract, or for all of them. */
const clausesFor = (type: string | undefined) =>
  clauses.filter(({ types }) => !type || !types || types.includes(type)).map(({ types: _, ...clause }) => clause)

export const templateRoutes = serve(contractTemplatesApi, {
  list: () => [...templates],
  clauses: ({ query }) =>
    clausesFor(query.contract_type).filter(
      ({ clause_type }) => !query.clause_type || clause_type === query.clause_type,
    ),
  // Faults are an ordinary answer here, all of them at once, so that a form can show them.
  validate: ({ body }) => {
    const errors = faultsIn(findTemplate(body.template_id), body.variables)
    return { ok: errors.length === 0, errors }
  },
  generate: async ({ db, body, now }) => {
    const template = findTemplate(body.template_id)
    const [fault] = faultsIn(template, body.variables)
    // Stops before anything is written, and names the first fault alone.
    if (fault) throw refuse(422, 'VALIDATION_ERROR', fault)
    const offered = clausesFor(template.contract_type)
    // Keeps the order in which the clauses were asked for. An id that is unknown or doesn't fit
    // the type of contract is dropped without an error: early-leaving has no effect on a loan.
    const added = body.clause_ids.flatMap((wanted) => offered.find(({ id }) => id === wanted) ?? [])
    const jurisdiction = await companyJurisdiction(db)
    return {
      content: textOfLines(contractLines(template, body.variables, added)),
      warnings: warningsOf(template, body.variables, {
        today: accountingDay(now, jurisdiction),
        isMainland: jurisdiction === 'CN',
      }),
      template_name: template.name,
    }
  },
})

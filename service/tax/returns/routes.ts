/*
 * Binds the endpoints of the tax filing forms API to the functions that read, generate and change
 * returns. Handlers that write a return themselves first await the changed form and then record an
 * audit act made from it, so a call that throws leaves no act behind. Questions about deals and
 * the answers to them take their period from a stored return, found by the id in the path.
 */
import { type TaxFilingForm, taxFilingFormsApi } from '#domain/tax/returns/api.ts'
import { TaxFilingFormTypeLabels } from '#domain/tax/returns/kinds.ts'
import { returnPeriodName } from '#domain/tax/returns/periods.ts'
import type { Act } from '../../core/audit/audit.ts'
import { statusChange } from '../../core/audit/audit.ts'
import { serve } from '../../core/http/serve.ts'
import { mainlandCompany } from '../company.ts'
import { answerDeals, dealsOfReturn } from './deals.ts'
import { confirmForm, generateForm, listForms, openDraft, periodOf, returnWithId, saveForm } from './forms.ts'
import { formTypesIn } from './types.ts'

/**
 * Of the form's figures only the tax due goes into the act, beside a description such as the
 * period's name followed by the label of the form type.
 */
const actOn = (action: Act['action'], form: TaxFilingForm): Act => ({
  action,
  entityType: 'tax_filing_form',
  entityId: form.id,
  entityDescription: `${returnPeriodName(form)} ${TaxFilingFormTypeLabels[form.form_type]}`,
  newValues: { tax_due: form.form_data.tax_due },
})

export const taxFilingFormRoutes = serve(taxFilingFormsApi, {
  list: ({ db, query }) => listForms(db, query),
  types: async ({ db, query }) => ({ types: await formTypesIn(db, await mainlandCompany(db), query.fiscal_year) }),
  generate: async ({ db, body, user, now, record }) => {
    const form = await generateForm(db, body, { userId: user.id, now })
    record(actOn('create', form))
    return form
  },
  save: async ({ db, params, body, now, record }) => {
    const form = await saveForm(db, params.id, body, now)
    record(actOn('update', form))
    return form
  },
  deals: async ({ db, params }) => {
    const company = await mainlandCompany(db)
    return dealsOfReturn(db, company, periodOf(await returnWithId(db, params.id)))
  },
  answerDeals: async ({ db, params, body, user, member, now }) => {
    const company = await mainlandCompany(db)
    const period = periodOf(await openDraft(db, params.id))
    const author = { workspaceId: member.workspaceId, userId: user.id, now }
    // Answers have to be stored before the return is generated anew, since the form sent back is
    // the one whose figures follow from them.
    await answerDeals(db, { company, period, answers: body.answers }, author)
    return generateForm(db, period, author)
  },
  confirm: async ({ db, params, query, user, now, record }) => {
    const form = await confirmForm(db, params.id, { userId: user.id, now, seen: query.seen })
    // Spread last, the status change wins over actOn wherever both set the same key.
    record({ ...actOn('confirm', form), ...statusChange('draft', form.status) })
    return form
  },
})

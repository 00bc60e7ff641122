/*
 * Tests the US tax profile and its questions through the API. One house runs without a model, so
 * the rules answer there, and the other gets the settings of a scripted model, which replies with
 * one fixed sentence and notes in `asked` what it was sent. Both are shared by the tests, and each
 * test takes a new owner, so it starts without a profile.
 */
import { expect, it } from 'vitest'
import { type Caller, openHouse } from '../../testing/house.ts'
import { says, scriptedModel } from '../../testing/scripted-model.ts'

const { asked, settings } = await scriptedModel(() => says('公司何时成立？'))

const house = await openHouse()
const houseWithModel = await openHouse(settings)

const row = {
  date: '2026-01-15',
  counterparty: 'CN Parent Co',
  category: 'capital_contribution',
  direction: 'inbound',
  amount_usd: 10000.5,
}
/**
 * The blanks around the name and the lower-case country are cleaned up on saving: the first test
 * expects "Cloudrise LLC" and "CN" back.
 */
const intake = {
  legal_name: ' Cloudrise LLC ',
  owner_country: 'cn',
  entity_type: 'foreign_owned_single_member_llc',
  state: 'WY',
  federal_tax_classification: 'disregarded_entity',
  tax_year: 2026,
  formation_date: null,
  ein_status: 'issued',
  has_us_source_income: false,
  has_related_party_transactions: true,
  related_party_transactions: [row],
}
const save = (caller: Caller, changes: object = {}) =>
  house.request('PUT /api/us-tax/profile', caller, { ...intake, ...changes })
/**
 * An empty `year` leaves out the query string altogether, which asks for the profile saved last.
 */
const profileOf = async (caller: Caller, year = '') =>
  (await house.request(`GET /api/us-tax/profile${year && `?tax_year=${year}`}`, caller)).body.profile

it("keeps a year's profile, and the day of formation until another one is told", async () => {
  const owner = await house.owner('US')
  expect(await profileOf(owner)).toBeNull()
  const saved = { ...intake, legal_name: 'Cloudrise LLC', owner_country: 'CN' }
  expect((await save(owner, { tax_year: 2025, formation_date: '2025-03-09' })).status).toBe(200)
  // The return that needs them is due in the next year, but there they must not be sent as that year's.
  expect(await profileOf(owner, '2025')).toMatchObject({ related_party_transactions: [row] })
  // Nothing is saved for 2026 yet, so the answer comes from 2025 with its transactions taken out.
  expect(await profileOf(owner, '2026')).toMatchObject({ legal_name: 'Cloudrise LLC', related_party_transactions: [] })
  // The intake has no formation day, so the new row for 2026 takes over the one told for 2025.
  await save(owner)
  expect(await profileOf(owner)).toEqual({ ...saved, formation_date: '2025-03-09' })
  await save(owner, { formation_date: '2025-03-10' })
  // An undefined value drops out of the JSON, so the list is not sent at all and is stored as
  // empty. The day told just before stays, although this save has none.
  await save(owner, { related_party_transactions: undefined })
  expect(await profileOf(owner)).toEqual({
    ...saved,
    formation_date: '2025-03-10',
    related_party_transactions: [],
  })
})

it('lets nobody write over transactions that a colleague has added meanwhile', async () => {
  const owner = await house.owner('US')
  const other = { ...row, counterparty: 'CN Sister Co' }
  // Both saves start together and claim to have seen nothing. Whichever comes second meets
  // transactions it does not know of and gets 409; sorting the statuses makes it irrelevant which
  // one that is.
  const answers = [row, other].map((one) => save(owner, { related_party_transactions: [one], seen: {} }))
  expect((await Promise.all(answers)).map(({ status }) => status).sort()).toEqual([200, 409])
  // With the stored profile sent along as seen, the same kind of overwrite is accepted.
  const seen = await profileOf(owner)
  expect((await save(owner, { related_party_transactions: [row, other], seen })).status).toBe(200)
})

// Each case changes one field of an intake that is otherwise accepted, so the 422 can be put down
// to that field.
it.each([
  ['501 rows', { related_party_transactions: Array(501).fill(row) }],
  ['an amount below zero', { related_party_transactions: [{ ...row, amount_usd: -1 }] }],
  ['an unknown category', { related_party_transactions: [{ ...row, category: 'gift' }] }],
  ['a day that does not exist', { related_party_transactions: [{ ...row, date: '2025-02-30' }] }],
  ['a counterparty of 201 characters', { related_party_transactions: [{ ...row, counterparty: 'x'.repeat(201) }] }],
  ['a name of blanks', { legal_name: '  ' }],
  ['a country of one letter', { owner_country: 'C' }],
  ['a year before 2020', { tax_year: 2019 }],
  ['another state', { state: 'DE' }],
])('refuses %s', async (_, changes) => {
  const owner = await house.owner('US')
  expect((await save(owner, changes)).status).toBe(422)
  // The refusal must also leave nothing stored.
  expect(await profileOf(owner)).toBeNull()
})

it('asks what the stored profile leaves open, in the language of the page', async () => {
  const owner = await house.owner('US')
  const ask = (locale: string) => house.request('POST /api/us-tax/assistant', owner, { locale })
  expect((await ask('en-US')).body.code).toBe('US_TAX_PROFILE_REQUIRED')
  // Leaves three questions open: the EIN is applied for, one transaction is listed and the
  // formation day is null.
  await save(owner, { ein_status: 'applied' })
  const { answer, generated_by } = (await ask('en-US')).body
  expect(generated_by).toBe('rules')
  // A dot does not match a line break, so each `.*\n` covers one line and the pattern fixes both
  // order and numbering.
  expect(answer).toMatch(
    /^1\. When was Form SS-4 sent.*\n2\. Is there a bank record.*\n3\. On which day was the company formed/,
  )
  expect((await ask('zh-CN')).body.answer).toContain('公司是哪一天成立的')
})

it('lets a model ask, where there is one, from the stored profile', async () => {
  const owner = await houseWithModel.owner('US')
  await houseWithModel.request('PUT /api/us-tax/profile', owner, intake)
  const { body } = await houseWithModel.request('POST /api/us-tax/assistant', owner, { locale: 'zh-CN' })
  expect(body).toEqual({ answer: '公司何时成立？', generated_by: 'model' })
  // The request to the assistant carries just the locale, so the counterparty's name can only come
  // from the stored profile.
  expect(JSON.stringify(asked)).toMatch(/simplified Chinese.*CN Parent Co/)
})

it('keeps and answers nothing for a corporation', async () => {
  const owner = await house.owner('US')
  const type = { company_type: 'us_c_corporation' }
  // Makes sure that the type has really changed, as the refusals below depend on it.
  expect((await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, type)).status).toBe(200)
  const refused = { status: 409, body: { code: 'US_COMPANY_TYPE_NOT_SUPPORTED' } }
  expect(await save(owner)).toMatchObject(refused)
  expect(await house.request('POST /api/us-tax/assistant', owner, { locale: 'en-US' })).toMatchObject(refused)
})

it('is for companies in the United States', async () => {
  const owner = await house.owner('CN')
  // The jurisdiction is checked first: without a profile and with another type of company, the
  // answer is still this mismatch.
  const refused = { status: 403, body: { reason_code: 'SITE_JURISDICTION_MISMATCH' } }
  expect(await house.request('GET /api/us-tax/profile', owner)).toMatchObject(refused)
  expect(await save(owner)).toMatchObject(refused)
  expect(await house.request('POST /api/us-tax/assistant', owner, { locale: 'en-US' })).toMatchObject(refused)
})

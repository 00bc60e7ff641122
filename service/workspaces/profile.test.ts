/*
 * Exercises the life of a workspace through its HTTP API: founding, saving the profile, confirming
 * the tax location and deletion. One house serves the whole file, and most tests take a fresh
 * owner from it, so that they do not disturb each other. Changes go out as PATCH requests and are
 * checked in the answer or by reading the workspace again. The superuser connection is used where
 * the API cannot set up or show a state. Moving the clock with house.later affects the shared
 * house, so tests further down run at the later time.
 */
import { randomBytes } from 'node:crypto'
import { describe, expect, it } from 'vitest'
import type { Workspace } from '#domain/workspaces/record.ts'
import { type Caller, openHouse } from '../testing/house.ts'
import { verify } from '../testing/verify.ts'

const house = await openHouse()

let serial = 0
/** A fresh credit code of a company in Xihu, Hangzhou, unless another division is given. */
const creditCode = (division = '330106') => {
  // The counter is shared by the whole file, so no two calls give the same code. The first gives
  // 91330106MA2B000001, which is 18 characters; the padding keeps that length.
  serial += 1
  return `91${division}MA2B${String(serial).padStart(6, '0')}`
}

const change = (caller: Required<Caller>, body: Record<string, unknown>) =>
  house.request(`PATCH /api/workspaces/${caller.workspaceId}`, caller, body)

/**
 * Goes through the list the caller is allowed to see, so a workspace missing from it comes back as
 * undefined.
 */
const read = async (caller: Required<Caller>): Promise<Workspace> => {
  const { body } = await house.request('GET /api/workspaces', caller)
  return body.find(({ id }: Workspace) => id === caller.workspaceId)
}

describe('founding', () => {
  it('takes currency and defaults from the jurisdiction, whatever the body says', async () => {
    // The body contradicts its own jurisdiction on purpose: Hong Kong with CNY, a mainland
    // taxpayer type and cross-border trade switched on.
    const { body } = await house.request('POST /api/workspaces', await house.person(), {
      name: ' 港岛贸易 ',
      entity_type: 'enterprise',
      company_type: 'hk_private_limited',
      taxpayer_type: 'general',
      jurisdiction_profile: { jurisdiction: 'HK', functional_currency: 'CNY' },
      capability_profile: { cross_border_enabled: true },
    })
    // The blanks around the name go, HKD replaces CNY, and the taxpayer type and the cross-border
    // switch are dropped without the request being refused.
    expect(body.workspace).toMatchObject({
      name: '港岛贸易',
      default_currency: 'HKD',
      taxpayer_type: null,
      capability_profile: { cross_border_enabled: false, inventory_enabled: true },
      jurisdiction_profile: { functional_currency: 'HKD', fiscal_year_end_month: 3, accounting_framework: null },
      _accountsInitialized: true,
    })
  })

  it('writes its first line into the new company’s own log', async () => {
    const founder = await house.person()
    const { body } = await house.request('POST /api/workspaces', founder, {
      name: '一号',
      jurisdiction_profile: { jurisdiction: 'CN' },
    })
    // The founder has no workspace of their own before this, so the new id is put in to read that
    // company's log. An array in toMatchObject must also match in length, so there is exactly one
    // line.
    const logs = await house.request('GET /api/audit-logs', { ...founder, workspaceId: body.workspace.id })
    expect(logs.body).toMatchObject([{ action: 'create', entity_type: 'workspace', entity_description: '一号' }])
  })
})

describe('a save of the profile', () => {
  it('keeps what a colleague saved in other fields and groups of settings', async () => {
    const owner = await house.owner()
    const before = await read(owner)
    // Six saves at once, several of them inside the same group: two touch view_config and two
    // touch jurisdiction_profile. A save that wrote back a whole group as it had read it would
    // wipe out a neighbour's key.
    await Promise.all([
      change(owner, { industry: '软件', settings: { setup_completed: true } }),
      change(owner, { contact_person: '王芳', settings: { view_config: { timeline: { enabled: true } } } }),
      change(owner, {
        capability_profile: { cross_border_enabled: true },
        settings: { view_config: { payroll: { enabled_features: ['payroll'] } } },
      }),
      change(owner, {
        jurisdiction_profile: { fiscal_year_end_month: 6 },
        operating_profile: { channel_mode: 'mixed' },
      }),
      change(owner, {
        jurisdiction_profile: { tax_identifier: 'T1' },
        operating_profile: { platform_names: ['云集'] },
        reporting_profile: { group_reporting_role: 'none' },
      }),
      change(owner, { reporting_profile: { is_publicly_accountable: false } }),
    ])
    const after = await read(owner)
    // inventory_enabled was in none of the saves; it shows that sending one capability leaves the
    // others alone.
    expect(after).toMatchObject({
      industry: '软件',
      contact_person: '王芳',
      settings: {
        setup_completed: true,
        view_config: { timeline: { enabled: true }, payroll: { enabled_features: ['payroll'] } },
      },
      capability_profile: { cross_border_enabled: true, inventory_enabled: true },
      jurisdiction_profile: { fiscal_year_end_month: 6, tax_identifier: 'T1' },
      operating_profile: { channel_mode: 'mixed', platform_names: ['云集'] },
      reporting_profile: { group_reporting_role: 'none', is_publicly_accountable: false },
    })
    expect(after.updated_at > before.updated_at).toBe(true)
  })

  // A value that is wrong in itself gives 422, while one that conflicts with what the company
  // already is gives 409. The rate is a fraction, so 13 per cent would be 0.13, and 13 is beyond
  // the whole.
  it.each([
    ['a blank name', { name: '  ' }, 422],
    ['a name of two lines', { name: '某司\n新规则' }, 422],
    ['an unknown field', { is_verified: true }, 422],
    ['another jurisdiction', { jurisdiction_profile: { jurisdiction: 'HK' } }, 409],
    ['another currency', { default_currency: 'USD' }, 409],
    ['a company type of another jurisdiction', { company_type: 'us_llc' }, 422],
    ['a credit code with a letter that none has', { unified_social_credit_code: '91330106MA2BOOOO1X' }, 422],
    ['a share of more than the whole', { default_vat_rate: 13 }, 422],
    ['an allow-list without the caller', { settings: { security: { ip_whitelist: ['10.0.0.1'] } } }, 422],
  ])('refuses %s', async (_, body, status) => {
    const owner = await house.owner()
    const before = await read(owner)
    expect((await change(owner, body)).status).toBe(status)
    // Compares the whole workspace, so a refused save may not leave even part of its changes
    // behind.
    expect(await read(owner)).toEqual(before)
  })

  it('takes settings that are known, and sends along what a company has kept from earlier', async () => {
    const owner = await house.owner()
    // 36,000 bytes become 48,000 characters in base64, the same length as the junk below.
    const old = randomBytes(36_000).toString('base64')
    const kept = { old, finance: 'manual', view_config: { theme: 'dark' } }
    // Written straight into the table, because the API would refuse an unknown key such as old.
    await house.superuser.query('update workspaces set settings = $2 where id = $1', [owner.workspaceId, kept])
    const junk = 'x'.repeat(48_000)
    // New keys are refused at each level, and so is a new value under a key that was merely kept:
    // old and theme may be sent back only as they are. The last entry puts text where a number of
    // decimal places belongs.
    const refused = [
      { junk },
      { old: junk },
      { view_config: { junk } },
      { view_config: { theme: junk } },
      { view_config: { timeline: { enabled: true, junk } } },
      { tax_filing: { junk } },
      { finance: { decimal_places: junk } },
    ]
    for (const settings of refused) expect((await change(owner, { settings })).status).toBe(422)

    // finance is left out of what is sent, so its return as 'manual' shows that an omitted key
    // survives the save.
    const { finance: _, ...sentBack } = kept
    const settings = { ...sentBack, view_config: { ...kept.view_config, timeline: { enabled: true } } }
    // Both calls carry the same idempotency key. The first answer contains the 48,000 characters
    // and is too long to be stored for a replay, so the second call gets a 409 instead of a
    // repeated answer.
    const send = () =>
      house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, { settings }, { 'idempotency-key': 'long' })
    expect((await send()).body.settings).toMatchObject({ ...settings, finance: 'manual' })
    expect(await send(), 'an answer too long to be kept').toMatchObject({
      status: 409,
      body: { code: 'IDEMPOTENCY_KEY_REUSED', message: '这次提交已经处理，请刷新页面查看结果' },
    })
  })

  it('tells one fact under all its names, and refuses two new values for it', async () => {
    const owner = await house.owner()
    const code = creditCode()
    // Sent in lower case with blanks around it; the cleaned code must then appear under all three
    // of its names.
    const { body: saved } = await change(owner, {
      unified_social_credit_code: ` ${code.toLowerCase()} `,
      accounting_standard: 'enterprise',
    })
    expect(saved).toMatchObject({
      unified_social_credit_code: code,
      tax_number: code,
      jurisdiction_profile: { legal_identifier: code, accounting_framework: 'cn_enterprise' },
    })
    // Now the other way round: the values change inside the profile, and the flat fields have to
    // follow. The legal identifier goes along unchanged and must not count as a contradiction.
    const profile = { ...saved.jurisdiction_profile, accounting_framework: 'cn_small_business', tax_identifier: 'T1' }
    const { body: again } = await change(owner, { jurisdiction_profile: profile })
    expect(again).toMatchObject({ accounting_standard: 'small_business', tax_registration_number: 'T1' })
    // The stored value is T1, so T2 and T3 are both new and neither can be taken for an old value
    // sent back.
    const clash = { tax_registration_number: 'T2', jurisdiction_profile: { ...profile, tax_identifier: 'T3' } }
    expect(await change(owner, clash)).toMatchObject({ status: 422, body: { code: 'CONTRADICTORY_VALUES' } })
  })

  it('holds a credit code only for the company whose licence was examined, and names it only to its own people', async () => {
    const [early, holder, stranger] = [await house.owner(), await house.owner(), await house.owner()]
    const code = creditCode()
    // Without a verified holder, two companies may claim the same code, and both saves succeed.
    for (const claim of [early, holder]) {
      expect((await change(claim, { unified_social_credit_code: code })).status, 'nobody is verified yet').toBe(200)
    }
    await verify(house, holder)
    const refused = await change(stranger, { unified_social_credit_code: code })
    expect(refused).toMatchObject({ status: 409, body: { code: 'USCC_CONFLICT', conflict: {} } })
    // The empty object in toMatchObject accepts any content, so this second check is what proves
    // that the stranger learns nothing about the holder.
    expect(refused.body.conflict).toEqual({})
    // early claimed the code before the holder was verified. It keeps it, and saving another field
    // does not bring up the conflict.
    expect((await change(early, { contact_person: '王芳' })).body.unified_social_credit_code).toBe(code)

    const wanted = { name: '第二家', jurisdiction_profile: { jurisdiction: 'CN', legal_identifier: code } }
    // The holder is told which company has the code, because it is their own.
    const own = await house.request('POST /api/workspaces', holder, wanted)
    expect(own.body.conflict).toEqual({
      workspaceId: holder.workspaceId,
      workspaceName: '测试公司',
      ownedByMe: true,
    })
  })

  it('lets nobody found two companies of their own with one credit code at once', async () => {
    const founder = await house.person()
    const wanted = { name: '一号', jurisdiction_profile: { jurisdiction: 'CN', legal_identifier: creditCode() } }
    // The founder is not verified, so the rule for examined licences cannot help here; the eight
    // requests must be kept apart by a rule on the founder's own companies. One wins and seven get
    // 409.
    const answers = await Promise.all(
      Array.from({ length: 8 }, () => house.request('POST /api/workspaces', founder, wanted)),
    )
    expect(answers.map(({ status }) => status).sort()).toEqual([200, ...Array(7).fill(409)])
  })

  it('lets nobody find out by trying which companies are customers', async () => {
    const [holder, curious, helper] = [await house.owner(), await house.owner(), await house.owner()]
    const code = creditCode()
    await change(holder, { unified_social_credit_code: code })
    await verify(house, holder)
    const guess = (caller: Required<Caller>) => change(caller, { unified_social_credit_code: code })
    let tries = 0
    // Runs until an answer other than 409 arrives, so without a limit on guesses it would not end.
    while ((await guess(curious)).status === 409) tries += 1
    expect(tries).toBeLessThanOrEqual(21)
    // Done after curious has used up the guesses: a code nobody holds is still accepted from the
    // same place.
    const free = await change(helper, { unified_social_credit_code: creditCode() })
    expect(free.status, "a neighbour's own code").toBe(200)
    // The two guesses run one after the other. The helper gets one more 409 and then 429, far
    // sooner than a fresh allowance would permit, so the count is not kept per account alone.
    const helped = [(await guess(helper)).status, (await guess(helper)).status]
    expect(helped, 'another account in the same place').toEqual([409, 429])
    // The limit covers guesses at codes only; other fields can still be saved.
    expect((await change(curious, { contact_person: '王芳' })).status).toBe(200)
    // 86,400,000 milliseconds are one day. After it a guess gets 409 again instead of 429, with a
    // token fetched at the new time.
    house.later(86_400_000)
    expect((await guess({ ...curious, token: await house.tokenFor(curious.id) })).status).toBe(409)
  })

  it('opens the bank account of a new number once and never fails over a doubtful one', async () => {
    const owner = await house.owner()
    const save = async (number: string) =>
      (await change(owner, { invoice_bank_account: number })).body.auto_bank_account
    // Without its blanks this is the number of the third save. The invalid 12-34 in between
    // changes the profile, so the third save brings a changed number whose account already exists.
    expect(await save('1202 0212 0990 0123 456')).toEqual({ created: true })
    expect(await save('12-34')).toEqual({ created: false, skipped_reason: 'invalid_account_number' })
    expect(await save('1202021209900123456')).toMatchObject({ created: false })
    const { body: accounts } = await house.request('GET /api/accounts', owner)
    // Three saves leave a single account below 1002.
    expect(accounts.filter(({ code }: { code: string }) => code.startsWith('1002.'))).toHaveLength(1)
  })

  it('assesses the accounting framework anew', async () => {
    const owner = await house.owner()
    expect((await read(owner)).reporting_profile).toMatchObject({ assessment_status: 'needs_information' })
    const facts = {
      is_publicly_accountable: false,
      is_regulated_financial_entity: false,
      group_reporting_role: 'none',
      organized_accounting_required: null,
      has_mandatory_full_reporting_obligation: null,
    }
    // Facts that are null count as unanswered, yet the assessment comes to a result with them.
    const small = await change(owner, { reporting_profile: facts, enterprise_scale: 'small' })
    expect(small.body.reporting_profile).toMatchObject({
      assessment_status: 'eligible',
      recommended_framework: 'cn_small_business',
    })
    // Only the scale is sent; the facts stored by the save before must enter the new assessment.
    const large = await change(owner, { enterprise_scale: 'large' })
    expect(large.body.reporting_profile).toMatchObject({
      assessment_status: 'future_scope',
      recommended_framework: 'cn_enterprise',
    })
  })
})

describe('where a company pays its taxes', () => {
  const confirm = (owner: Required<Caller>, step = 'confirm', body?: object) =>
    house.request(`POST /api/workspaces/${owner.workspaceId}/tax-location/${step}`, owner, body)

  it('follows from the credit code until people say otherwise', async () => {
    const owner = await house.owner()
    expect(await confirm(owner)).toMatchObject({ status: 409, body: { code: 'TAX_LOCATION_PROFILE_MISSING' } })
    const { body: saved } = await change(owner, { unified_social_credit_code: creditCode() })
    // The digits 330106 in the code lead to the district in the label, while the policy code stops
    // at the city, CN-ZJ-HZ.
    expect(saved).toMatchObject({
      policy_jurisdiction_code: 'CN-ZJ-HZ',
      policy_location_source: 'uscc',
      tax_location_label: '浙江省杭州市西湖区',
      tax_location_confirmation_status: 'inferred',
      city_maintenance_tax_location_type: 'urban',
    })
    expect((await change(owner, { policy_jurisdiction_code: 'CN-SH' })).body.policy_location_source).toBe('manual')
    // The label follows the new code to Shenzhen, but the policy place stays at the Shanghai
    // chosen by hand.
    const moved = await change(owner, { unified_social_credit_code: creditCode('440305') })
    expect(moved.body).toMatchObject({ policy_jurisdiction_code: 'CN-SH', tax_location_label: '广东省深圳市南山区' })
    // Null withdraws the manual choice, and the place is derived from the current code again, not
    // from the earlier one in Hangzhou.
    expect((await change(owner, { policy_jurisdiction_code: null })).body).toMatchObject({
      policy_jurisdiction_code: 'CN-GD-SZ',
      policy_location_source: 'uscc',
    })
  })

  it('is never on the mainland for a company in Hong Kong', async () => {
    const owner = await house.owner('HK')
    const answers = ['CN-GD-SZ', 'HK'].map((code) => change(owner, { policy_jurisdiction_code: code }))
    // Promise.all keeps the order of the requests, whichever finishes first: 422 belongs to the
    // mainland code and 200 to HK.
    expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([422, 200])
  })

  it('is confirmed once, and anew only when the place changes', async () => {
    const owner = await house.owner()
    await change(owner, { registered_address: '浙江省杭州市桐庐县某路1号' })
    // Confirming the place leaves the type for the city maintenance tax inferred; that needs the
    // separate step below.
    const confirmed = await confirm(owner)
    expect(confirmed.body).toEqual({
      confirmation_status: 'confirmed',
      city_maintenance_tax_location_type: 'county_town',
      city_maintenance_tax_location_type_status: 'inferred',
    })
    await confirm(owner, 'city-maintenance-tax/confirm', { location_type: 'other', evidence: {} })
    const before = await read(owner)
    // Ten minutes pass, so a second confirmation that wrote a new time would show up in the
    // comparison.
    house.later(600_000)
    await confirm(owner)
    expect(await read(owner)).toEqual(before)

    // Another street in the same county is not a change of place, so the confirmation stands.
    const inside = await change(owner, { registered_address: '浙江省杭州市桐庐县另一路2号' })
    expect(inside.body.city_maintenance_tax_location_type_status).toBe('confirmed')
    // Another district is one: both confirmations fall back to inferred and the effective date is
    // cleared.
    const outside = await change(owner, { registered_address: '浙江省杭州市西湖区文三路' })
    expect(outside.body).toMatchObject({
      tax_location_confirmation_status: 'inferred',
      city_maintenance_tax_location_type_status: 'inferred',
      tax_location_effective_from: null,
    })
  })
})

it('deletes everything but the line that says who did it', async () => {
  const owner = await house.owner()
  // Saving a bank account number opens an account, which gives the deletion rows in other tables
  // to clear.
  await change(owner, { invoice_bank_account: '1202021209900123456' })
  expect((await house.request(`DELETE /api/workspaces/${owner.workspaceId}`, owner)).status).toBe(200)
  expect((await house.request('GET /api/workspaces', owner)).body).toEqual([])
  // The tables are taken from the database's own catalogue, so a new table with a workspace_id
  // column is covered without being added here.
  const { rows: tables } = await house.superuser.query(
    `select table_name as name from information_schema.columns where column_name = 'workspace_id' and table_schema = 'public'`,
  )
  for (const { name } of tables) {
    // A table name cannot be a query parameter, so it is put into the text; it comes from the
    // catalogue query above.
    const { rows } = await house.superuser.query(`select * from ${name} where workspace_id = $1`, [owner.workspaceId])
    expect(rows.length, name).toBe(name === 'audit_logs' ? 1 : 0)
  }
})

it('refuses to write over what a colleague has changed since it was read', async () => {
  const owner = await house.owner()
  // seen carries the value the caller last read, to be compared with the stored one.
  const save = (contact_person: string, seen: object) => change(owner, { contact_person, seen })
  expect((await save('王五', { contact_person: null })).status).toBe(200)
  // The seen value is out of date by now, but the stored value is already the wanted one, so
  // nothing would be overwritten and the save passes.
  expect((await save('王五', { contact_person: null })).status).toBe(200)
  // Here the wanted value differs as well, so the save is refused and the message quotes what is
  // stored now.
  expect((await save('赵六', { contact_person: null })).body).toMatchObject({
    code: 'CHANGED_MEANWHILE',
    message: expect.stringContaining('王五'),
  })
  // The comparison goes field by field: the phone number is still null, whatever happened to the
  // contact person.
  expect((await change(owner, { contact_phone: '1', seen: { contact_phone: null } })).status).toBe(200)
})

it('tells colleagues who look after the settings what somebody has changed of the company itself', async () => {
  const owner = await house.owner()
  const colleague = await house.memberOf(owner.workspaceId, 'admin')
  // A contact person is no news to colleagues; only the next save, of name and taxpayer type, is
  // announced.
  await change(owner, { contact_person: '王芳' })
  await change(owner, { name: '新名称', taxpayer_type: 'small_scale' })
  const newsOf = async (caller: Caller) =>
    (await house.request('GET /api/notifications', caller)).body.notifications.map(
      ({ content }: { content: string }) => content,
    )
  // Exactly one notification, although two fields changed in that save. The owner made the change
  // and gets none.
  expect(await newsOf(colleague)).toEqual([expect.stringMatching(/^已更改：公司名称/)])
  expect(await newsOf(owner)).toEqual([])
})

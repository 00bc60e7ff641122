/*
 * Changes a company's record in the caller's transaction. `changeWorkspace` locks the row, refuses
 * what clashes with other people's edits or with what is fixed, and lets the helpers ending in
 * `After` work out the new values from the locked row and the sent change. They write nothing
 * themselves; one update stores their results together. What depends on the stored result comes
 * afterwards: opening months, ending a verification and announcing `companyChanged` with both
 * states.
 */
import { eq } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import {
  AccountingFrameworkLabels,
  JurisdictionConfig,
  type JurisdictionProfile,
  type Option,
  standardOfFramework,
} from '#domain/jurisdictions/index.ts'
import { isPlaceIn, Regions } from '#domain/regions/index.ts'
import { normalizeUscc } from '#domain/registration/index.ts'
import { beginningOf } from '#domain/text.ts'
import { madeByOthers } from '#domain/workspaces/profile-changes.ts'
import type { CheckedWorkspaceChange } from '#domain/workspaces/profile-patch.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { unknownReportingFacts } from '#domain/workspaces/reporting.ts'
import { mergeSettings, unknownSettings } from '#domain/workspaces/settings.ts'
import { can, type Member } from '../core/access/access.ts'
import { isAllowedAddress } from '../core/access/allow-list.ts'
import type { Db } from '../core/database/database.ts'
import { announce, happening } from '../core/events.ts'
import { laterThan } from '../core/later-than.ts'
import { changedMeanwhile, notFound, refuse } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { holdPeriods, openMonths } from '../period/index.ts'
import { checkCreditCode, claimCreditCode } from './credit-code.ts'
import { isMainland, plainFields, toWorkspace, type WorkspaceRow } from './read.ts'
import { relocate } from './tax-location.ts'
import { endVerification } from './verification.ts'

interface Change {
  member: Member
  change: CheckedWorkspaceChange
  /** Where the request came from, which an allow-list must not shut out. */
  address: string
  now: Date
}

/** The company's own record has been changed; whoever answers works while it is held. */
export const companyChanged = happening<{ before: WorkspaceRow; after: WorkspaceRow; now: Date }>()

/** Holds the record until the transaction ends, so that two saves merge one after the other. */
export async function lockWorkspace(db: Db, id: string): Promise<WorkspaceRow> {
  const [row] = await db.select().from(workspaces).where(eq(workspaces.id, id)).for('update')
  if (!row) throw notFound('工作区')
  return row
}

export async function changeWorkspace(
  db: Db,
  { member, change, address, now }: Change,
): Promise<{ before: Workspace; after: Workspace; hasEndedVerification: boolean }> {
  // It may get months, and writers to the books hold the periods before they refer to the company's record.
  if (change.taxpayer_type === 'general') await holdPeriods(db)
  const row = await lockWorkspace(db, member.workspaceId)
  // Both checks need the locked row: read without the lock, it could change between the check and
  // the update.
  checkFields(row, change)
  checkFixed(row, change)
  const identity = identityAfter(row, change)
  const { unifiedSocialCreditCode: code } = identity
  // Compared after `identityAfter` has settled the names, so sending the stored code again asks
  // for no permission. Giving the code up does ask for it, but null claims nothing.
  if (code !== row.unifiedSocialCreditCode) {
    if (!can(member, 'workspace:claim')) {
      throw refuse(403, 'FORBIDDEN', '当前角色不能认领或解绑统一社会信用代码，请联系管理员', {
        reason_code: 'PERMISSION_NOT_GRANTED',
      })
    }
    if (code) await claimCreditCode(db, code, row.id)
  }
  // The parts are merged key by key with the sent ones last, so a form that sends one field leaves
  // its neighbours as stored. `identity` follows the plain fields, so its settled values win
  // wherever both have the same key. The reporting facts start from the unknown ones, which fills
  // in whatever the record lacks.
  const values = {
    ...plainFields.toRow(change),
    ...identity,
    jurisdictionProfile: profileAfter(row, change),
    operatingProfile: { ...row.operatingProfile, ...change.operating_profile },
    capabilityProfile: { ...row.capabilityProfile, ...change.capability_profile },
    reportingFacts: { ...unknownReportingFacts, ...row.reportingFacts, ...change.reporting_profile },
    settings: settingsAfter(row, change, address),
    updatedAt: laterThan(row.updatedAt, now),
  }
  const taxLocation = locationAfter(row, change, identity)
  const [after] = await db
    .update(workspaces)
    .set({ ...values, taxLocation })
    .where(eq(workspaces.id, row.id))
    .returning()
  if (!after) throw notFound('工作区')
  // Judged by the written row: months are opened on the step to `general`, not when the company
  // was general before. Outside the mainland `identityAfter` gives null, so a sent `general` opens
  // nothing here.
  if (after.taxpayerType === 'general' && row.taxpayerType !== 'general') {
    await openMonths(db, row.id, accountingDay(now, after.jurisdictionProfile.jurisdiction), now)
  }
  const hasEndedVerification = await endVerification(db, row, after, now)
  await announce(db, companyChanged, { before: row, after, now })
  return { before: toWorkspace(row), after: toWorkspace(after), hasEndedVerification }
}

/** As `core/seen.ts`, for a form that sends only the fields that were changed, also inside the parts. */
function checkFields(row: WorkspaceRow, { seen = {}, ...wanted }: CheckedWorkspaceChange): void {
  const others = madeByOthers(toWorkspace(row), seen, wanted)
  if (others.length === 0) return
  const [present] = others
  // The first clash is quoted if it is a text with something in it; a cleared field or another
  // kind of value gets the general wording.
  const now = typeof present === 'string' && present ? `改为“${beginningOf(present, 60)}”` : '修改'
  const message = `您编辑的内容已被其他人${now}。核对后再次保存，将以您填写的为准`
  throw changedMeanwhile(message)
}

/**
 * Empty counts as offered, so that a field can be cleared or left out without standing in the
 * list.
 */
const isOffered = (options: readonly Option[], value: string | null | undefined): boolean =>
  !value || options.some((option) => option.value === value)

/** Jurisdiction and currency were settled for good when the books were opened; codes must be the jurisdiction's own. */
function checkFixed({ jurisdictionProfile: stored }: WorkspaceRow, change: CheckedWorkspaceChange): void {
  const sent = change.jurisdiction_profile
  // All three are held against the one stored functional currency: with CNY stored, a reporting
  // currency of USD is refused, while one that is absent or empty passes.
  const currencies = [sent?.functional_currency, sent?.reporting_currency, change.default_currency]
  const isMoved = sent?.jurisdiction && sent.jurisdiction !== stored.jurisdiction
  if (isMoved || currencies.some((currency) => currency && currency !== stored.functional_currency)) {
    throw refuse(409, 'JURISDICTION_LOCKED', '注册司法辖区和功能本位币在创建后不可修改')
  }
  // A differing jurisdiction has been refused above, so the stored one can choose the lists.
  const config = JurisdictionConfig[stored.jurisdiction]
  const framework = sent?.accounting_framework
  const place = change.policy_jurisdiction_code
  // A place must be a known region and lie in the jurisdiction as well. A framework outside the
  // jurisdiction's list still passes if it has a label; `hasOwn` keeps inherited names such as
  // `toString` from counting as one.
  const areOffered =
    (!place || (Regions.some(({ code }) => code === place) && isPlaceIn(place, stored.jurisdiction))) &&
    isOffered(config.companyTypeOptions, change.company_type) &&
    isOffered(config.businessStatusOptions, change.business_status) &&
    isOffered(config.ownershipOptions, change.holding_type) &&
    (isOffered(config.accountingFrameworkOptions, framework) ||
      Object.hasOwn(AccountingFrameworkLabels, framework ?? ''))
  if (!areOffered) throw refuse(422, 'VALIDATION_ERROR', '所选内容不适用于此工作区的注册地，请从列表中重新选择')
}

type Identity = Pick<
  WorkspaceRow,
  'unifiedSocialCreditCode' | 'taxRegistrationNumber' | 'accountingStandard' | 'taxpayerType'
>

/** What only mainland companies have. Each fact comes under several names, and the name that changed says it. */
function identityAfter(row: WorkspaceRow, change: CheckedWorkspaceChange): Identity {
  // Outside the mainland the four are set to null with each save, whatever was sent.
  if (!isMainland(row)) {
    return { unifiedSocialCreditCode: null, taxRegistrationNumber: null, accountingStandard: null, taxpayerType: null }
  }
  const profile = change.jurisdiction_profile
  const framework = profile?.accounting_framework
  // Undefined means that a name was not sent, and must stay undefined for `settle`. A text that
  // normalizes to nothing becomes null, which gives the code up. Normalizing comes first, so that
  // the three names are compared in the same spelling.
  const code = settle(
    row.unifiedSocialCreditCode,
    [change.unified_social_credit_code, change.tax_number, profile?.legal_identifier].map((sent) =>
      sent === undefined ? undefined : normalizeUscc(sent) || null,
    ),
    '统一社会信用代码',
  )
  // A stored code isn't checked again, so one that doesn't fit the pattern can't block a change to
  // something else.
  if (code && code !== row.unifiedSocialCreditCode) checkCreditCode(code)
  // A framework is a second way to tell the accounting standard: null clears the standard,
  // undefined says nothing about it.
  return {
    unifiedSocialCreditCode: code,
    taxRegistrationNumber: settle(
      row.taxRegistrationNumber,
      [change.tax_registration_number, profile?.tax_identifier],
      '税务登记号',
    ),
    accountingStandard: settle(
      row.accountingStandard,
      [change.accounting_standard, framework && standardOfFramework(framework)],
      '会计准则',
    ),
    taxpayerType: change.taxpayer_type === undefined ? row.taxpayerType : change.taxpayer_type,
  }
}

type Told = string | null

/**
 * Finds the one new value among the names of a fact. Values equal to the stored one are copies
 * that a form sent along, and don't count. With A stored, [A, B, undefined] gives B, [A,
 * undefined] leaves A, and [B, C] is refused as a contradiction. [B, B] is no contradiction,
 * because the set holds B once.
 */
function settle(stored: Told, sent: readonly (Told | undefined)[], what: string): Told {
  const news = new Set(sent.filter((value) => value !== undefined && value !== stored))
  if (news.size > 1) throw refuse(422, 'CONTRADICTORY_VALUES', `${what}在两处填写得不一致，请核对后保存`)
  // The default stands in for undefined but not for null, so a null that was sent clears the
  // value.
  const [told = stored] = news
  return told
}

/**
 * Takes over four fields by name; jurisdiction and currencies stay as stored even when they were
 * sent.
 */
function profileAfter(
  { jurisdictionProfile: stored }: WorkspaceRow,
  change: CheckedWorkspaceChange,
): JurisdictionProfile {
  const sent = change.jurisdiction_profile
  if (!sent) return stored
  // Null is an answer and clears the field, so `??` won't do for these. The month at which the
  // year ends does use it: null leaves the stored month.
  const keep = (told: Told | undefined, known: Told) => (told === undefined ? known : told)
  return {
    ...stored,
    legal_identifier: keep(sent.legal_identifier, stored.legal_identifier),
    tax_identifier: keep(sent.tax_identifier, stored.tax_identifier),
    fiscal_year_end_month: sent.fiscal_year_end_month ?? stored.fiscal_year_end_month,
    accounting_framework: keep(sent.accounting_framework, stored.accounting_framework),
  }
}

function settingsAfter(
  { settings: stored }: WorkspaceRow,
  { settings: sent }: CheckedWorkspaceChange,
  address: string,
) {
  const allowed = sent?.security?.ip_whitelist ?? []
  if (allowed.length > 0 && !isAllowedAddress(address, allowed)) {
    throw refuse(
      422,
      'ALLOW_LIST_EXCLUDES_CALLER',
      `白名单不包含您当前的网络地址（${address}），保存后您将无法访问。请先添加该地址`,
    )
  }
  // Comes before the merge, so that an unknown key is refused rather than stored. One is enough,
  // and the first is quoted.
  const [unknown] = unknownSettings(sent, stored)
  if (unknown !== undefined) {
    throw refuse(422, 'VALIDATION_ERROR', `无法识别设置项“${beginningOf(unknown, 60)}”，请刷新页面后重试`)
  }
  return mergeSettings(stored, sent)
}

/**
 * Outside the mainland the place depends on the chosen policy alone: undefined leaves it as it is,
 * anything else starts afresh from no stored place. On the mainland `relocate` gets code and
 * address from before and after the change, so that it can compare them.
 */
function locationAfter(row: WorkspaceRow, change: CheckedWorkspaceChange, { unifiedSocialCreditCode }: Identity) {
  const address = change.registered_address === undefined ? row.registeredAddress : change.registered_address
  const chosenPolicy = change.policy_jurisdiction_code
  if (!isMainland(row)) {
    if (chosenPolicy === undefined) return row.taxLocation
    return relocate({ stored: null, before: nowhere, after: nowhere, chosenPolicy })
  }
  return relocate({
    stored: row.taxLocation,
    before: { creditCode: row.unifiedSocialCreditCode, address: row.registeredAddress },
    after: { creditCode: unifiedSocialCreditCode, address },
    chosenPolicy,
  })
}

/**
 * May stand below its use, since `locationAfter` reads it when called, after the module has
 * loaded.
 */
const nowhere = { creditCode: null, address: null }

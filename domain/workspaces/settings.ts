/*
 * Checks, merges and reads the settings of a workspace, handled as a record of unknown values.
 * What a client sends is described by one zod schema; unknownSettings walks that same schema to
 * find names it lacks, and mergeSettings lays the sent groups over the stored ones. The defaults
 * fill in for missing groups when settings are shown. The readers further down take settings as
 * unknown and descend through recordOf at each step, so a missing group ends in a fallback and not
 * in an error.
 */
import { z } from 'zod'
import { isAllowListEntry } from '../account/allow-list.ts'
import { isRecord, recordOf } from '../records.ts'
import { isSame } from '../seen.ts'

/**
 * A plain z.object drops names it doesn't list, while the groups written as looseObject keep
 * theirs. The longest timeout, 43_200 minutes, is 30 days.
 */
const SecuritySettings = z.object({
  two_factor_enabled: z.boolean(),
  session_timeout_minutes: z.number().int().min(1, '会话超时时间至少1分钟').max(43_200, '会话超时时间过长'),
  ip_whitelist: z
    .array(z.string().refine(isAllowListEntry, '请输入有效的 IP 地址或 CIDR 范围'))
    .max(200, 'IP 白名单最多200条'),
})

/** What a company may choose. Records of earlier releases may hold more, and clients send it back with their own. */
export const WorkspaceSettingsChange = z
  .looseObject({
    security: SecuritySettings.partial(),
    finance: z
      .looseObject({
        decimal_places: z.number().int().min(0).max(6),
        auto_posting: z.boolean(),
        require_approval: z.boolean(),
      })
      .partial(),
    approval: z
      .looseObject({
        enabled: z.boolean(),
        multi_level: z.boolean(),
        amount_threshold: z.number().min(0).max(1e15),
      })
      .partial(),
    period: z
      .looseObject({
        auto_close: z.boolean(),
        close_day: z.number().int().min(1).max(31),
        lock_previous_periods: z.boolean(),
      })
      .partial(),
    notifications: z
      .looseObject({ email_enabled: z.boolean(), system_reminders: z.boolean(), mobile_push: z.boolean() })
      .partial(),
    view_config: z.looseObject({
      payroll: z.looseObject({ enabled_features: z.array(z.string().max(60)).max(100) }).optional(),
      timeline: z.looseObject({ enabled: z.boolean() }).optional(),
    }),
    setup_completed: z.boolean(),
    workspace_learning: z.looseObject({ enabled: z.boolean(), response_cache_enabled: z.boolean() }).partial(),
    tax_filing: z.looseObject({
      report_frequency: z
        .object({ quarterly: z.array(z.string().max(60)).max(20), annually: z.array(z.string().max(60)).max(20) })
        .optional(),
    }),
  })
  .partial()

/** Names that nothing reads and that the record doesn't hold already, with the same value. */
export function unknownSettings(
  sent: unknown,
  stored: unknown,
  known: unknown = WorkspaceSettingsChange,
): readonly string[] {
  // The groups are optional through partial(), and an optional schema is no ZodObject. Without
  // unwrapping first, the next line would end the walk at each group and no name inside would be
  // looked at.
  if (known instanceof z.ZodOptional) return unknownSettings(sent, stored, known.unwrap())
  // Below a leaf or an array there are no names to compare; whether the value fits is left to the
  // schema's own parse.
  if (!(known instanceof z.ZodObject)) return []
  const before = recordOf(stored)
  // Sent { finance: { a: 1 } } against an empty record gives ['a']: finance is in the shape, so
  // its own names are walked, and a is not. If the record already holds a: 1, the result is empty.
  // Names come back bare, without their group.
  return Object.entries(recordOf(sent)).flatMap(([name, value]) => {
    // hasOwn and not `in`, so that a name such as toString isn't taken for known through the
    // prototype.
    if (Object.hasOwn(known.shape, name)) return unknownSettings(value, before[name], known.shape[name])
    return isSame(value, before[name]) ? [] : [name]
  })
}

interface Security {
  two_factor_enabled: boolean
  /**
   * Optional because the defaults leave it out, which readers must be ready for.
   */
  session_timeout_minutes?: number
  ip_whitelist: string[]
}

/**
 * A group is taken from here whole or not at all, since withSettingsDefaults spreads one level
 * deep: a stored { finance: { decimal_places: 4 } } gives a finance with that one field.
 */
export const WorkspaceSettingsDefaults = {
  /** Until a company chooses a time, no idle session ends. */
  security: { two_factor_enabled: false, ip_whitelist: [] as string[] } as Security,
  finance: { decimal_places: 2, auto_posting: false, require_approval: false },
  approval: { enabled: false, multi_level: false, amount_threshold: 0 },
  period: { auto_close: false, close_day: 20, lock_previous_periods: false },
  notifications: { email_enabled: true, system_reminders: true, mobile_push: false },
}

type StoredSettings = Readonly<Record<string, unknown>>
export type WorkspaceSettings = typeof WorkspaceSettingsDefaults & StoredSettings

/** A stored group stands as stored; defaults take the place of missing groups only. */
export const withSettingsDefaults = (stored: StoredSettings | null | undefined): WorkspaceSettings => ({
  ...WorkspaceSettingsDefaults,
  ...stored,
})

/** Of a group only what is sent changes, since several screens may keep their choices in one. */
export function mergeSettings(stored: StoredSettings, sent: StoredSettings = {}): StoredSettings {
  // Merging reaches one level into a group. Sending view_config with payroll keeps the stored
  // timeline beside it, but the sent payroll replaces the stored payroll entirely. Values that are
  // no records, such as setup_completed, replace what was there.
  const merged = Object.entries(sent).map(([name, value]) => [
    name,
    isRecord(value) ? { ...recordOf(stored[name]), ...value } : value,
  ])
  // A new object: groups that weren't sent are carried over, and the stored record itself isn't
  // changed.
  return { ...stored, ...Object.fromEntries(merged) }
}

const viewConfigOf = (settings: unknown): StoredSettings => recordOf(recordOf(settings).view_config)

export const isTimelineEnabled = (settings: unknown): boolean =>
  recordOf(viewConfigOf(settings).timeline).enabled === true

export function storedPayrollFeatures(settings: unknown): string[] | null {
  // Null means that no list is stored, an empty array that a company chose nothing. viewChoicesOf
  // puts defaults in place of null only, so the two must stay apart.
  const features = recordOf(viewConfigOf(settings).payroll).enabled_features
  return Array.isArray(features) ? features.filter((key) => typeof key === 'string') : null
}

export const StatementKinds = [
  { value: 'balance_sheet', label: '资产负债表' },
  { value: 'income_statement', label: '利润表' },
  { value: 'cash_flow', label: '现金流量表' },
  { value: 'equity_change', label: '所有者权益变动表' },
] as const

export interface ReportFrequency {
  quarterly: string[]
  annually: string[]
}

/** Which statements go to the tax office each quarter and each year. */
export function reportFrequencyOf(settings: unknown): ReportFrequency {
  const stored = recordOf(recordOf(recordOf(settings).tax_filing).report_frequency)
  // Null again marks a missing list, as distinct from an empty one. Strings are kept as stored,
  // without a check against StatementKinds.
  const kinds = (value: unknown) => (Array.isArray(value) ? value.filter((kind) => typeof kind === 'string') : null)
  const quarterly = kinds(stored.quarterly)
  const annually = kinds(stored.annually)
  // The defaults apply only when neither list is stored. With { quarterly: ['cash_flow'] } alone,
  // annually becomes [] and not the three default statements; two stored empty lists stay empty.
  if (!quarterly && !annually) {
    return {
      quarterly: ['balance_sheet', 'income_statement'],
      annually: ['balance_sheet', 'income_statement', 'cash_flow'],
    }
  }
  return { quarterly: quarterly ?? [], annually: annually ?? [] }
}

/** Obstacles that lie in the workspace itself: the service names them by code, and a dialog helps over them. */
export interface BlockerEntry {
  /**
   * Decides which optional fields matter: in the catalogue, `direct` comes with `fixLabel`,
   * `choice` with `fixLabel` and `choices`, `navigate` with `navigateLabel` and `settingsPath`,
   * `account` with none of them. The type doesn't enforce this, so an entry that lacks its field
   * still compiles.
   */
  kind: 'direct' | 'choice' | 'navigate' | 'account'
  title: (action?: string) => string
  fixLabel?: (action?: string) => string
  /** What to do, with the tax location of the workspace when it is known. */
  hint: (taxLocationLabel?: string | null) => string
  choices?: readonly { value: string; label: string }[]
  navigateLabel?: string
  settingsPath?: string
  /** Stands in for a message of the service without a Chinese word. */
  messageFallback?: string
}

/**
 * Each pair is name, then rate, and the code below takes them apart in that order. The type, the
 * options and the choices all derive from these keys, so a new kind is added here alone and
 * appears in this order.
 */
const locationTypes = {
  urban: ['市区', '7%'],
  county_town: ['县城、镇', '5%'],
  other: ['其他地区', '1%'],
} as const
export type CityMaintenanceTaxLocationType = keyof typeof locationTypes

export function cityMaintenanceTaxLocationLabel(type: string | null | undefined): string {
  // The own-key check must come before the cast: an inherited name such as `toString` would yield
  // a function, which can't be taken apart as a pair and would throw. Null, empty and unknown
  // types all end here.
  if (!type || !Object.hasOwn(locationTypes, type)) return '未识别'
  const [name, rate] = locationTypes[type as CityMaintenanceTaxLocationType]
  return `${name}（城建税 ${rate}）`
}

/** Where the tax is named beside them. */
export const CityMaintenanceTaxLocationOptions = (
  Object.entries(locationTypes) as [CityMaintenanceTaxLocationType, readonly [string, string]][]
).map(([value, [name, rate]]) => ({ value, label: `${name}（${rate}）` }))

/**
 * Computed while the module loads, so it has to stand below `locationTypes` and above the
 * catalogue that refers to it.
 */
export const CityMaintenanceTaxLocationChoices = (Object.keys(locationTypes) as CityMaintenanceTaxLocationType[]).map(
  (value) => ({ value, label: cityMaintenanceTaxLocationLabel(value) }),
)

/**
 * The act goes in front, so `withAction` must read on from it: 报税 and 前需要先绑定银行科目 give
 * 报税前需要先绑定银行科目. An empty act counts as none.
 */
const titled = (withAction: string, alone: string) => (action?: string) => (action ? action + withAction : alone)
/**
 * Here the act goes behind: 一键确认并重新 and 计算增值税 give 一键确认并重新计算增值税. Mixing this up with `titled`
 * still compiles but garbles the sentence.
 */
const labelled = (withAction: string, alone: string) => (action?: string) => (action ? withAction + action : alone)

const general = { navigateLabel: '去工作区设置', settingsPath: '/settings/workspace/general' }

/**
 * Two codes share this content; a call for each gives them separate objects with the same texts.
 */
const functionalCurrencyBlocker = (): BlockerEntry => ({
  kind: 'navigate',
  title: titled('前需要先配置记账本位币', '需要先配置记账本位币'),
  hint: () => '记账本位币随辖区档案生成，请到「工作区设置 → 基本信息」检查辖区信息。',
  ...general,
  messageFallback: '当前工作区缺少记账本位币配置。',
})

/**
 * `satisfies` checks every entry against `BlockerEntry` but keeps the literal keys. Annotated as a
 * `Record<string, BlockerEntry>` instead, `BlockerCode` would widen to `string`.
 */
export const BlockerCatalogue = {
  TAX_LOCATION_CONFIRMATION_REQUIRED: {
    kind: 'direct',
    title: titled('前需要确认税务所在地', '需要先确认税务所在地'),
    fixLabel: labelled('一键确认并重新', '一键确认税务所在地'),
    // The one hint that uses its argument. Null and an empty label both lead to the advice to
    // complete the address.
    hint: (label) =>
      label
        ? `当前待确认所在地为「${label}」，点击下方按钮即视为按税务登记所在地确认。`
        : '尚未识别到税务所在地，请先到「工作区设置 → 基本信息」完善注册地址或统一社会信用代码。',
  },
  CITY_MAINTENANCE_TAX_LOCATION_CONFIRMATION_REQUIRED: {
    kind: 'choice',
    title: titled('前需要确认城建税所在地类型', '需要先确认城建税所在地类型'),
    fixLabel: labelled('确认并重新', '确认城建税所在地类型'),
    hint: () => '请选择纳税人所在地类型，确认后立即生效。',
    choices: CityMaintenanceTaxLocationChoices,
  },
  TAX_LOCATION_PROFILE_MISSING: {
    kind: 'navigate',
    title: titled('前需要先建立税务所在地档案', '需要先建立税务所在地档案'),
    hint: () => '请到「工作区设置 → 基本信息」填写注册地址或统一社会信用代码，系统会自动生成所在地档案。',
    ...general,
  },
  US_TAX_PROFILE_REQUIRED: {
    kind: 'navigate',
    title: titled('前需要先完成美国税务档案', '需要先完成美国税务档案'),
    hint: () => '完成 intake 档案后即可继续。',
    navigateLabel: '去完善美国税务档案',
    settingsPath: '/us-tax/intake',
    messageFallback: '美国税务申报档案尚未建立或未生效。',
  },
  US_TAX_INTAKE_BLOCKED: {
    kind: 'navigate',
    title: titled('被美国税务档案中的阻塞项阻止', '美国税务档案存在阻塞项'),
    hint: () => '逐项处理阻塞问题后即可继续。',
    navigateLabel: '去处理阻塞项',
    settingsPath: '/us-tax/intake',
    messageFallback: '美国税务 intake 档案存在未解决的阻塞项。',
  },
  RECONCILIATION_LEDGER_ACCOUNT_MAPPING_REQUIRED: {
    kind: 'navigate',
    title: titled('前需要先绑定银行科目', '需要先绑定银行科目'),
    hint: () => '请在对账页的银行账户中绑定当前工作区的末级银行科目（1002 开头）。',
    navigateLabel: '去绑定银行科目',
    settingsPath: '/reconciliation',
  },
  RECONCILIATION_FUNCTIONAL_CURRENCY_MISSING: functionalCurrencyBlocker(),
  ACCOUNT_UNDECIDED: {
    kind: 'account',
    title: titled('前需要选择科目', '需要先选择科目'),
    hint: () => '选择会被记住，以后同类业务不再询问。',
  },
  WORKSPACE_FUNCTIONAL_CURRENCY_MISSING: functionalCurrencyBlocker(),
  WORKSPACE_CAPABILITY_DISABLED: {
    kind: 'navigate',
    title: titled('前需要启用对应业务能力', '需要先启用对应业务能力'),
    hint: () => '请到「工作区设置」中开启对应业务能力后继续。',
    navigateLabel: '去启用业务能力',
    // The switches stand there, not among the general facts.
    settingsPath: '/settings/workspace/view',
    messageFallback: '当前工作区未启用此业务能力。',
  },
  JURISDICTION_TAX_MISMATCH: {
    kind: 'navigate',
    title: titled('需要适用中国内地规则的工作区', '此操作需要适用中国内地规则的工作区'),
    hint: () => '注册司法辖区在工作区创建后不可修改，请切换到适用的工作区。',
    navigateLabel: '切换工作区',
    settingsPath: '/workspace/select',
    messageFallback: '当前工作区不适用中国内地税务计算规则。',
  },
  ZONE_BOUNDARY_EVIDENCE_REQUIRED: {
    kind: 'navigate',
    title: titled('前需要提供特殊功能区证据', '需要先提供特殊功能区证据'),
    hint: () => '请到「工作区设置 → 基本信息」的特殊功能区面板补充证据。',
    navigateLabel: '去提供证据',
    settingsPath: '/settings/workspace/general',
    messageFallback: '声明特殊功能区必须提供注册地址或边界证明。',
  },
} as const satisfies Record<string, BlockerEntry>

export type BlockerCode = keyof typeof BlockerCatalogue

/**
 * Takes any string, since a code may be one that the catalogue doesn't know; callers have to
 * handle null.
 */
export const blockerEntryFor = (code: string): BlockerEntry | null =>
  Object.hasOwn(BlockerCatalogue, code) ? BlockerCatalogue[code as BlockerCode] : null

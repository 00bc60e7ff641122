export interface BlockerChoice {
  value: string
  label: string
}

interface BlockerTexts {
  title: (action?: string) => string
  /** Second sentence of the explanation; `location` is the tax location known so far. */
  hint: (location?: string | null) => string
  /** Shown when the service's own message isn't in Chinese. */
  messageFallback?: string
}

interface NavigateFields {
  navigateLabel: string
  settingsPath: string
}

interface FixFields {
  fixLabel: (action?: string) => string
}

type Without<Fields> = { [Field in keyof Fields]?: undefined }

/** What keeps a workspace from an act, and how it is put right: by one click, by a choice, or on another page. */
export type BlockerEntry = BlockerTexts &
  (
    | ({ kind: 'direct'; choices?: undefined } & FixFields & Without<NavigateFields>)
    | ({ kind: 'choice'; choices: readonly BlockerChoice[] } & FixFields & Without<NavigateFields>)
    | ({ kind: 'navigate'; choices?: undefined } & NavigateFields & Without<FixFields>)
  )

const cityMaintenanceTaxLocations = [
  { value: 'urban', name: '市区', rate: '7%' },
  { value: 'county_town', name: '县城、镇', rate: '5%' },
  { value: 'other', name: '其他地区', rate: '1%' },
] as const

export type CityMaintenanceTaxLocationType = (typeof cityMaintenanceTaxLocations)[number]['value']

export function cityMaintenanceTaxLocationLabel(type: string | null | undefined): string {
  const location = cityMaintenanceTaxLocations.find(({ value }) => value === type)
  return location ? `${location.name}（城建税 ${location.rate}）` : '未识别'
}

export const CityMaintenanceTaxLocationChoices: readonly BlockerChoice[] = cityMaintenanceTaxLocations.map(
  ({ value }) => ({ value, label: cityMaintenanceTaxLocationLabel(value) }),
)

const GENERAL_SETTINGS = '/settings/workspace/general'

/** “需要先……” on its own, “计算增值税前需要……” once the act has a name. */
const requirement =
  (need: string) =>
  (action?: string): string =>
    action ? `${action}前需要${need}` : `需要${need.startsWith('先') ? need : `先${need}`}`

const functionalCurrencyBlocker = (): BlockerEntry => ({
  kind: 'navigate',
  title: requirement('先配置记账本位币'),
  hint: () => '记账本位币随辖区档案生成，请到「工作区设置 → 基本信息」检查辖区信息。',
  navigateLabel: '去工作区设置',
  settingsPath: GENERAL_SETTINGS,
  messageFallback: '当前工作区缺少记账本位币配置。',
})

export const BlockerCatalogue: ReadonlyMap<string, BlockerEntry> = new Map<string, BlockerEntry>([
  [
    'TAX_LOCATION_CONFIRMATION_REQUIRED',
    {
      kind: 'direct',
      title: requirement('确认税务所在地'),
      fixLabel: (action) => (action ? `一键确认并重新${action}` : '一键确认税务所在地'),
      hint: (location) =>
        location
          ? `当前待确认所在地为「${location}」，点击下方按钮即视为按税务登记所在地确认。`
          : '尚未识别到税务所在地，请先到「工作区设置 → 基本信息」完善注册地址或统一社会信用代码。',
    },
  ],
  [
    'CITY_MAINTENANCE_TAX_LOCATION_CONFIRMATION_REQUIRED',
    {
      kind: 'choice',
      title: requirement('确认城建税所在地类型'),
      fixLabel: (action) => (action ? `确认并重新${action}` : '确认城建税所在地类型'),
      hint: () => '请选择纳税人所在地类型，确认后立即生效。',
      choices: CityMaintenanceTaxLocationChoices,
    },
  ],
  [
    'TAX_LOCATION_PROFILE_MISSING',
    {
      kind: 'navigate',
      title: requirement('先建立税务所在地档案'),
      hint: () => '请到「工作区设置 → 基本信息」填写注册地址或统一社会信用代码，系统会自动生成所在地档案。',
      navigateLabel: '去工作区设置',
      settingsPath: GENERAL_SETTINGS,
    },
  ],
  [
    'US_TAX_PROFILE_REQUIRED',
    {
      kind: 'navigate',
      title: requirement('先完成美国税务档案'),
      hint: () => '完成 intake 档案后即可继续。',
      navigateLabel: '去完善美国税务档案',
      settingsPath: '/us-tax/intake',
      messageFallback: '美国税务申报档案尚未建立或未生效。',
    },
  ],
  [
    'US_TAX_INTAKE_BLOCKED',
    {
      kind: 'navigate',
      title: (action) => (action ? `${action}被美国税务档案中的阻塞项阻止` : '美国税务档案存在阻塞项'),
      hint: () => '逐项处理阻塞问题后即可继续。',
      navigateLabel: '去处理阻塞项',
      settingsPath: '/us-tax/intake',
      messageFallback: '美国税务 intake 档案存在未解决的阻塞项。',
    },
  ],
  [
    'RECONCILIATION_LEDGER_ACCOUNT_MAPPING_REQUIRED',
    {
      kind: 'navigate',
      title: requirement('先绑定银行科目'),
      hint: () => '请在对账页的银行账户中绑定当前工作区的末级银行科目（1002 开头）。',
      navigateLabel: '去绑定银行科目',
      settingsPath: '/reconciliation',
    },
  ],
  ['RECONCILIATION_FUNCTIONAL_CURRENCY_MISSING', functionalCurrencyBlocker()],
  ['WORKSPACE_FUNCTIONAL_CURRENCY_MISSING', functionalCurrencyBlocker()],
  [
    'WORKSPACE_CAPABILITY_DISABLED',
    {
      kind: 'navigate',
      title: requirement('启用对应业务能力'),
      hint: () => '请到「工作区设置」中开启对应业务能力后继续。',
      navigateLabel: '去启用业务能力',
      settingsPath: GENERAL_SETTINGS,
      messageFallback: '当前工作区未启用此业务能力。',
    },
  ],
  [
    'JURISDICTION_TAX_MISMATCH',
    {
      kind: 'navigate',
      title: (action) => `${action || '此操作'}需要适用中国内地规则的工作区`,
      hint: () => '注册司法辖区在工作区创建后不可修改，请切换到适用的工作区。',
      navigateLabel: '切换工作区',
      settingsPath: '/workspace/select',
      messageFallback: '当前工作区不适用中国内地税务计算规则。',
    },
  ],
  [
    'ZONE_BOUNDARY_EVIDENCE_REQUIRED',
    {
      kind: 'navigate',
      title: requirement('提供特殊功能区证据'),
      hint: () => '请到「工作区设置 → 基本信息」的特殊功能区面板补充证据。',
      navigateLabel: '去提供证据',
      settingsPath: GENERAL_SETTINGS,
      messageFallback: '声明特殊功能区必须提供注册地址或边界证明。',
    },
  ],
])

export const blockerEntryFor = (code: string): BlockerEntry | null => BlockerCatalogue.get(code) ?? null

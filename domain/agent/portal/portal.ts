/** A field of a return in the tax portal. */
export interface PortalField {
  form: string
  field: string
}

/** One step in the tax portal, as the service issues it. */
export interface VisualInstruction {
  task_id: string
  /** Of the task, when the step was issued. */
  expected_version: number
  action: {
    id: string
    kind: string
    idempotency_key: string
    /** Begins the keys under which the step's observations are reported. */
    observation_idempotency_prefix: string
    /** What the step may write back in the portal; nothing when absent. */
    allowed_field_updates?: PortalField[]
  }
  visual_protocol: { max_tax_tabs: number }
}

export const TimeoutDiagnoses = ['blocking_overlay', 'hover_menu', 'loading', 'session_expired'] as const
export type TimeoutDiagnosis = (typeof TimeoutDiagnoses)[number]

export interface PortalPageObservation {
  page: string
  /** Dialogs, masks and whatever else keeps people from the page. */
  blockingLayers: string[]
  timeoutDiagnosis?: TimeoutDiagnosis
}

export interface PortalTab {
  id: string
  page: string
}

/** A field that the page shows written back. */
export interface PortalFieldUpdate extends PortalField {
  portalStatus: string
  note: string
}

/** What a screenshot of the portal shows. */
export interface PortalObservation {
  pageObservation: PortalPageObservation
  tabs: PortalTab[]
  authenticated?: boolean
  timedOut?: boolean
  /** Chosen in a date picker, and standing in the input. */
  selectedDate?: string
  inputDate?: string
  fieldUpdates?: PortalFieldUpdate[]
}

/** With the browser's own tabs, and the address under which the screenshot is kept. */
export interface PortalSnapshot extends PortalObservation {
  screenshot: string
}

export const PortalActionKinds = ['click', 'type', 'hover', 'scroll'] as const
export type PortalActionKind = (typeof PortalActionKinds)[number]

export interface PortalActionTarget {
  kind: PortalActionKind
  /** "viewport:120,240", or "delta:0,400" for a scroll. */
  target: string
  /** What the control is. */
  semantic: string
  /** Shown after the act. */
  expectedPage: string
  /** To be typed. */
  text?: string
}

/** Said and shown to the person when a step stops; some reasons are whole sentences. */
export const handoffFor = (reason: string): string =>
  `报税更正当前步骤已暂停：${reason.replace(/。$/, '')}。请在保留的税务页面处理后，回到Zelmora 继续。`

/** What stays with the person: no target and no typed text may hold one of these. */
export const PortalSensitiveWords = [
  '登录',
  '认证',
  '密码',
  '口令',
  '证书',
  '验证码',
  '签名',
  '签章',
  '缴款',
  '支付',
  '付款',
  '正式提交',
  '确认提交',
  '提交申报',
  '申报提交',
] as const

/** Refused in what a target is, though not in what is typed. */
export const HighRiskPortalTargetWords = ['重置后覆盖', '覆盖已保存', '清空已保存', '删除申报'] as const

/** As a person reads it: portals set signs apart with blanks, and some that nobody sees may stand between them. */
const holds = (text: string, words: readonly string[]): boolean => {
  const read = text.normalize('NFKC').replace(/[\p{C}\p{Z}\p{M}\s]+/gu, '')
  return words.some((word) => read.includes(word))
}

export const isForThePersonAlone = (text: string): boolean =>
  holds(text, PortalSensitiveWords) || holds(text, HighRiskPortalTargetWords)

/** Gives the target back, or fails: what locates it has read a stranger's page. */
export function validatePortalAction(action: PortalActionTarget): PortalActionTarget {
  const { kind, target, semantic, expectedPage, text = '' } = action
  if (!PortalActionKinds.includes(kind)) throw new Error('视觉 Runtime 返回了不支持的动作类型')
  if (!target.startsWith(kind === 'scroll' ? 'delta:' : 'viewport:')) {
    throw new Error('视觉 Runtime 返回了不受限的坐标目标')
  }
  if ([expectedPage, semantic].some((told) => !told.trim() || isForThePersonAlone(told))) {
    throw new Error('视觉 Runtime 返回了用户专属或高风险门户目标')
  }
  if (holds(text, PortalSensitiveWords)) throw new Error('视觉 Runtime 返回了用户专属输入内容')
  return action
}

export function assertIssuedFieldUpdates(updates: readonly PortalField[], issued: readonly PortalField[]): void {
  const isIssued = ({ form, field }: PortalField) => issued.some((one) => one.form === form && one.field === field)
  if (!updates.every(isIssued)) throw new Error('视觉 Runtime 返回了不属于当前 Zelmora签发字段范围的门户回写')
}

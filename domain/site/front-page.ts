/**
 * What the front page says where operators have written nothing of their own; their editor begins with it. The two
 * characters "\n" are a line break.
 */
export const DefaultLandingHero = {
  headline: '财法务一体化智能管理，\\n让经营风险与资金流一目了然',
  subheadline: '记账、报税、合同和工资在同一个工作区，\\nAI 先拟好，您核对后才入账。',
  cta_primary: '立即开始',
  cta_secondary: '查看文档',
  trust_note: '数据按公司隔离 · 改动全程留痕 · 随时导出',
}

export const DefaultLandingStats = [
  { value: '2', label: '套会计准则可选' },
  { value: '3', label: '张财务报表自动生成' },
  { value: '7 天', label: '申报截止前开始提醒' },
  { value: '4', label: '个地区的公司可以使用' },
]

/** What the page used to say by itself, as it may stand in an operator's saved words: the page now knows better. */
const outdated = [
  '把智能记账、税务合规、合同审查、履约提醒与审计留痕连接在同一工作区，\\n并安全接入 ERP 与企业内部系统。',
  '了解企业连接能力',
  '查看演示视频',
  '数据安全加密 · 统一 stdio bridge · OAuth / PKCE 授权',
]

/** What operators have written for the hero, and the page's own words for the rest. */
export const heroWords = (written: Partial<typeof DefaultLandingHero> = {}): typeof DefaultLandingHero => ({
  ...DefaultLandingHero,
  ...Object.fromEntries(Object.entries(written).filter(([, text]) => text && !outdated.includes(text))),
})

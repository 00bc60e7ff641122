/**
 * What the front page says where operators have written nothing of their own; their editor begins with it. The two
 * characters "\n" are a line break.
 */
export const DefaultLandingHero = {
  headline: '财法务一体化智能管理，\\n让经营风险与资金流一目了然',
  subheadline: '把智能记账、税务合规、合同审查、履约提醒与审计留痕连接在同一工作区，\\n并安全接入 ERP 与企业内部系统。',
  cta_primary: '了解企业连接能力',
  cta_secondary: '查看文档',
  trust_note: '数据安全加密 · 统一 stdio bridge · OAuth / PKCE 授权',
}

export const DefaultLandingStats = [
  { value: 'SAP', label: 'OData 主数据连接' },
  { value: 'API', label: '工作区级开放接口' },
  { value: 'MCP', label: '本地 AI 工具接入' },
  { value: 'AI', label: '财法工作流协同' },
]

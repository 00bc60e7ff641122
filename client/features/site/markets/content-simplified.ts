/*
 * Gives the same regional copy in simplified Chinese, for the locale zh-CN. Like its siblings it
 * only fills a market's words into fixed sentences, and content.ts adds the figures, step numbers
 * and footer region afterwards. A promise changed here, such as what the assistant may read, has
 * to be changed in the other two templates as well.
 */
import type { MarketTexts } from './content.ts'
import type { Market } from './market-profiles.ts'

/**
 * Brand, currency and jurisdiction are set off from the Chinese text by spaces, while market,
 * company and tax run straight into it, so those three should come in Chinese. In the comparison's
 * title market and tax stand directly together; a tax that began with the market's name would say
 * it twice. The statLabels keep the order currency, jurisdiction, API, AI, by which they are
 * paired with their values.
 */
export const simplified = ({
  brandName,
  market,
  company,
  tax,
  workpaper,
  currency,
  jurisdiction,
}: Market): MarketTexts => ({
  highlightLabel: '地区能力',
  trustTags: [
    `${market}工作区`,
    `${currency} 账簿`,
    workpaper,
    '分级权限 AI',
    '证据链',
    'API + OAuth',
    'MCP + CLI',
    '可审计 Agent Run',
  ],
  statLabels: ['功能币种', '司法辖区策略', '结构化页面上下文', '权限感知页面助手'],
  story: {
    eyebrow: `${market}产品架构`,
    title: `围绕${market}实际经营流程设计`,
    description: '这不是换了网址的内地产品：导航、示例、底稿、币种、权限和证据，都按本地区的产品范围来。',
    pillars: [
      { title: `${company}概览`, description: '公司状态、账簿、股东和期限，放在同一个工作区。' },
      {
        title: workpaper,
        description: `把${tax}所需的资料整理好，交给复核；草稿不会被当作已完成的申报。`,
        meta: '草稿 · 需要复核',
      },
      {
        title: 'AI 工作台 + 页面助手',
        description: '完整的 AI 工作台和当前页面的助手使用同一套任务，做到一半可以接着做。',
        meta: '会话 · 运行 · 审计',
      },
    ],
  },
  workflow: {
    title: `从${company}数据到可复核底稿`,
    description: '每一步都带着自己的工作区、司法辖区、权限和证据。',
    steps: [
      { title: '进入地区工作区', description: `先选择 ${jurisdiction} 工作区，产品和 Agent 才开始操作。` },
      { title: '整理账簿与证据', description: `${currency} 账簿、原始单据和页面上下文汇集在一起。` },
      { title: `准备${tax}底稿`, description: 'AI 从旁协助，审批、工具调用和最终结果都可以审计。' },
    ],
  },
  comparison: {
    badge: `${market}范围`,
    title: `${market}${tax}范围与证据`,
    description: '入口和信息架构随地区变化，设计系统和 Agent 框架保持一致。',
    rows: [
      { label: '产品入口', value: `${brandName} 工作区`, note: `从工作区选择进入，只列出 ${jurisdiction} 的工作区。` },
      { label: '会计上下文', value: `${currency} 账簿`, note: '示例和报表都按本地区编写，不是内地的画面。' },
      { label: '税务流程', value: workpaper, note: '草稿、复核、提交证据和审计各是一种状态。' },
      {
        label: 'AI context',
        value: 'API-first page context',
        note: '不向 Agent 发送页面样式、DOM 内容、Cookie 或访问令牌。',
      },
    ],
    primaryAction: `进入${market}工作区`,
    secondaryAction: `查看${market}工作流程`,
  },
  faqTitle: `${market}工作区常见问题`,
  faqs: [
    {
      q: `是否替代${market}官方申报系统？`,
      a: `不替代。工作区准备账簿、底稿、复核证据和申报资料，最终提交由${market}主管机关的系统和专业复核完成。`,
    },
    {
      q: `${market}数据如何隔离？`,
      a: '每个请求都绑定一个工作区和司法辖区策略。会话、对话、运行、页面上下文、权限和审计始终带着这一身份。',
    },
    {
      q: '页面助手会读取页面 DOM 吗？',
      a: '不会。应用只提供白名单内的页面描述，不含样式、DOM 内容、Cookie 或访问令牌。',
    },
    {
      q: '能否在 AI 工作台继续同一会话？',
      a: '可以。页面助手和 AI 工作台共用会话、对话、运行、权限和审计框架。',
    },
  ],
  final: {
    title: `把${company}数据接入${tax}工作流程`,
    description: `从 ${jurisdiction} 工作区开始，${currency} 账簿、${workpaper}、Agent 操作和证据都在一条可审计的流程里。`,
    action: `进入${market}工作区`,
    note: '先选择工作区 · 申报前复核 · Agent 操作可审计',
  },
  footer: {
    description: `${brandName} 把${company}的账簿、${tax}底稿、证据和懂得权限的 AI Agent 连接在一起。`,
    product: '产品',
    company: '公司',
    legal: '法律',
    features: '地区能力',
    docs: '文档中心',
    contact: '联系我们',
    sales: '商务合作',
    terms: '服务条款',
    privacy: '隐私政策',
    privacyControls: '隐私与 AI 数据控制',
    security: '数据安全说明',
    rights: '保留所有权利。',
  },
})

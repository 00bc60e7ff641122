/*
 * Gives the regional copy in traditional Chinese, for the locale zh-TW. It follows the simplified
 * template entry by entry but has its own vocabulary, 稽核 for 审计 and 執行 for 运行, so converting the
 * characters of the other file would not produce it. The result goes through the same completion
 * in content.ts.
 */
import type { MarketTexts } from './content.ts'
import type { Market } from './market-profiles.ts'

/**
 * Accepts any market, the United States too: unlike the feature list, this copy has no fallback to
 * the main site's. The second and third pillars bring their own meta, which wins over the default
 * of jurisdiction and currency; the first has none and receives it. Spacing follows the simplified
 * template, with gaps around brand, currency and jurisdiction only. The order of the four
 * statLabels must not change, as their values are matched by position.
 */
export const traditional = ({
  brandName,
  market,
  company,
  tax,
  workpaper,
  currency,
  jurisdiction,
}: Market): MarketTexts => ({
  highlightLabel: '地區能力',
  trustTags: [
    `${market}工作區`,
    `${currency} 帳簿`,
    workpaper,
    '分級權限 AI',
    '證據鏈',
    'API + OAuth',
    'MCP + CLI',
    '可稽核 Agent Run',
  ],
  statLabels: ['功能幣別', '司法管轄區策略', '結構化頁面上下文', '權限感知頁面助手'],
  story: {
    eyebrow: `${market}產品架構`,
    title: `圍繞${market}實際營運流程設計`,
    description: '這不是換了網址的內地產品：導覽、範例、底稿、幣別、權限和證據，都按本地區的產品範圍來。',
    pillars: [
      { title: `${company}概覽`, description: '公司狀態、帳簿、股東和期限，放在同一個工作區。' },
      {
        title: workpaper,
        description: `把${tax}所需的資料整理好，交給覆核；草稿不會被當作已完成的申報。`,
        meta: '草稿 · 需要覆核',
      },
      {
        title: 'AI 工作台 + 页面助手',
        description: '完整的 AI 工作台和當前頁面的助手使用同一套任務，做到一半可以接著做。',
        meta: '會話 · 執行 · 稽核',
      },
    ],
  },
  workflow: {
    title: `從${company}資料到可覆核底稿`,
    description: '每一步都帶著自己的工作區、司法管轄區、權限和證據。',
    steps: [
      { title: '進入地區工作區', description: `先選擇 ${jurisdiction} 工作區，產品和 Agent 才開始操作。` },
      { title: '整理帳簿與證據', description: `${currency} 帳簿、原始單據和頁面上下文匯集在一起。` },
      { title: `準備${tax}底稿`, description: 'AI 從旁協助，審批、工具調用和最終結果都可以稽核。' },
    ],
  },
  comparison: {
    badge: `${market}範圍`,
    title: `${market}${tax}範圍與證據`,
    description: '入口和資訊架構隨地區變化，設計系統和 Agent 框架保持一致。',
    rows: [
      { label: '產品入口', value: `${brandName} 工作區`, note: `從工作區選擇進入，只列出 ${jurisdiction} 的工作區。` },
      { label: '會計上下文', value: `${currency} 帳簿`, note: '範例和報表都按本地區編寫，不是內地的畫面。' },
      { label: '稅務流程', value: workpaper, note: '草稿、覆核、提交證據和稽核各是一種狀態。' },
      {
        label: 'AI context',
        value: 'API-first page context',
        note: '不向 Agent 傳送頁面樣式、DOM 內容、Cookie 或存取權杖。',
      },
    ],
    primaryAction: `進入${market}工作區`,
    secondaryAction: `查看${market}工作流程`,
  },
  faqTitle: `${market}工作區常見問題`,
  faqs: [
    {
      q: `是否取代${market}官方申報系統？`,
      a: `不取代。工作區準備帳簿、底稿、覆核證據和申報資料，最終提交由${market}主管機關的系統和專業覆核完成。`,
    },
    {
      q: `${market}資料如何隔離？`,
      a: '每個請求都綁定一個工作區和司法管轄區策略。會話、對話、執行、頁面上下文、權限和稽核始終帶著這一身分。',
    },
    {
      q: '頁面助手會讀取頁面 DOM 嗎？',
      a: '不會。應用只提供白名單內的頁面描述，不含樣式、DOM 內容、Cookie 或存取權杖。',
    },
    {
      q: '能否在 AI 工作台繼續同一會話？',
      a: '可以。頁面助手和 AI 工作台共用會話、對話、執行、權限和稽核框架。',
    },
  ],
  final: {
    title: `把${company}資料接入${tax}工作流程`,
    description: `從 ${jurisdiction} 工作區開始，${currency} 帳簿、${workpaper}、Agent 操作和證據都在一條可稽核的流程裡。`,
    action: `進入${market}工作區`,
    note: '先選擇工作區 · 申報前覆核 · Agent 操作可稽核',
  },
  footer: {
    description: `${brandName} 把${company}的帳簿、${tax}底稿、證據和懂得權限的 AI Agent 連接在一起。`,
    product: '產品',
    company: '公司',
    legal: '法律',
    features: '地區能力',
    docs: '文件中心',
    contact: '聯絡我們',
    sales: '商務合作',
    terms: '服務條款',
    privacy: '隱私政策',
    privacyControls: '隱私與 AI 資料控制',
    security: '資料安全說明',
    rights: '保留所有權利。',
  },
})

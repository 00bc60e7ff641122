/*
 * Holds the words of the enterprise integration section for each site locale. Two components read
 * the same record: `EnterpriseIntegrationSection` takes the heading, the note, the link and the
 * capabilities, and `SyncMonitor` takes the labels and the caption of its drawing. Each looks up
 * the locale it was given, with no fallback between languages. The words that the drawing shows in
 * Chinese on every page are kept in `SyncMonitor` instead.
 */
import type { SiteLocale } from '#domain/sites.ts'

interface IntegrationTexts {
  title: string
  paragraph: string
  /** What stands and what is made to order, and the link that orders it. */
  note: string
  /**
   * The words of the link that follows `note` in the same paragraph, with a space between them, so
   * `note` should end as a finished sentence. The test looks the link up by the English wording,
   * so a change there has to be made in both places.
   */
  request: string
  /**
   * The order counts, because the section gives each capability the icon at the same index: the
   * third one, on API keys, gets `icons[2]`, the key. The title is also the React key, so no two
   * may be equal within a locale. `meta` is passed to `Point` apart from the description.
   */
  capabilities: readonly (readonly [title: string, description: string, meta: string])[]
  monitor: string
  running: string
  workflow: string
  auditable: string
  caption: string
}

/**
 * Typed over every `SiteLocale`, so a new locale does not compile until it has all its texts. The
 * tuple type fixes three strings for each capability but not how many capabilities there are; all
 * three locales list four, to suit the four icons.
 */
export const integrationTexts: Readonly<Record<SiteLocale, IntegrationTexts>> = {
  'en-US': {
    title: 'Connect SAP—and your entire enterprise workflow',
    paragraph:
      'Customers, suppliers and internal systems join your finance and legal work in one workspace, beginning with the business partners in SAP.',
    note: 'Tools on your own machine connect by OAuth today. Connections to SAP OData, other ERP and internal systems, API keys and MCP are made in a delivery project.',
    request: 'Tell us what you need',
    capabilities: [
      [
        'SAP OData master-data sync',
        'Customers, suppliers and other business partners, connected for each workspace in a delivery project.',
        'Business partners · Incremental sync',
      ],
      [
        'Secure credentials & tenant isolation',
        "Credentials are stored encrypted, and each connection stays inside its workspace's permissions.",
        'OAuth · Encrypted vault',
      ],
      [
        'API key governance',
        'In a delivery project, internal systems get keys with a scope, an expiry and permitted addresses.',
        'API key · Scope · IP allowlist',
      ],
      [
        'Async jobs & run tracking',
        'Delivered connections work in the background and keep the state and errors of every run.',
        'Async jobs · Run history',
      ],
    ],
    monitor: 'SAP master-data sync',
    running: 'Running',
    workflow: 'AI finance & legal workflow',
    auditable: 'Auditable',
    caption:
      'An illustration. Connector, fields and the direction of the sync are agreed with each company in its delivery project.',
  },
  'zh-CN': {
    title: '连接 SAP，也连接你的企业工作流',
    paragraph: '从 SAP 的业务伙伴主数据开始，让客户、供应商和内部系统与财务、法务工作在同一个工作区里协同。',
    note: '本机工具现在就可以通过 OAuth 授权连接。SAP OData、其他 ERP 和内部系统、API Key 与 MCP 的连接，在交付项目中完成。',
    request: '提交合作需求',
    capabilities: [
      ['SAP OData 主数据同步', '客户、供应商等业务伙伴主数据，在交付项目中按工作区连接。', '业务伙伴主数据 · 增量同步'],
      ['安全凭据与租户隔离', '凭据加密保存，每个连接都不超出所在工作区的权限。', 'OAuth · 加密 vault'],
      [
        'API Key 接入治理',
        '在交付项目中为内部系统配置密钥，限定范围、有效期和来源地址。',
        'API Key · Scope · IP 白名单',
      ],
      ['异步任务与运行追踪', '交付的连接在后台运行，每次运行的状态和错误都有记录。', '异步任务 · 运行记录'],
    ],
    monitor: 'SAP 主数据同步示意',
    running: '运行中',
    workflow: 'AI 财法工作流',
    auditable: '可审计',
    caption: '此为示意图。连接器、字段和同步方向，在交付项目中与每家企业商定。',
  },
  'zh-TW': {
    title: '連接 SAP，也連接你的企業工作流程',
    paragraph: '從 SAP 的業務夥伴主資料開始，讓客戶、供應商和內部系統與財務、法務工作在同一個工作區裡協同。',
    note: '本機工具現在就可以透過 OAuth 授權連接。SAP OData、其他 ERP 和內部系統、API Key 與 MCP 的連接，在交付專案中完成。',
    request: '提交合作需求',
    capabilities: [
      ['SAP OData 主資料同步', '客戶、供應商等業務夥伴主資料，在交付專案中按工作區連接。', '業務夥伴主資料 · 增量同步'],
      ['安全憑據與租戶隔離', '憑據加密保存，每個連接都不超出所在工作區的權限。', 'OAuth · 加密 vault'],
      [
        'API Key 接入治理',
        '在交付專案中為內部系統設定金鑰，限定範圍、有效期和來源位址。',
        'API Key · Scope · IP 白名單',
      ],
      ['非同步任務與運行追蹤', '交付的連接在背景運行，每次運行的狀態和錯誤都有記錄。', '非同步任務 · 運行記錄'],
    ],
    monitor: 'SAP 主資料同步示意',
    running: '運行中',
    workflow: 'AI 財法工作流程',
    auditable: '可稽核',
    caption: '此為示意圖。連接器、欄位和同步方向，在交付專案中與每家企業商定。',
  },
}

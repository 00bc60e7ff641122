/*
 * Holds the words of the product entry point section for each site locale, as plain data without
 * logic. `ProductEntryPointsSection` looks up one locale and reads its fields directly, so no text
 * falls back to another language. Two of the lists are joined by position to lists kept elsewhere,
 * so their order carries meaning as much as their words do.
 */
import type { SiteLocale } from '#domain/sites.ts'

interface EntryPointTexts {
  badge: string
  title: string
  paragraph: string
  /**
   * Becomes the `alt` of the preview image, while `caption` is the visible line under it, so a
   * screen reader meets both and they should not say the same thing.
   */
  pictureAlt: string
  caption: string
  /** In the order of `ProductEntryPoints`. */
  entries: readonly (readonly [title: string, description: string])[]
  terminal: string
  /** In the order of `CliWorkflowCommands`. */
  tabs: readonly string[]
  /**
   * The accessible name of the copy button, which stays the same while its visible text changes
   * between `copy` and `copied`. The section's test finds the button by this name and then reads
   * the other two from its text.
   */
  copyCommand: string
  copy: string
  copied: string
}

/**
 * The `Record` over `SiteLocale` makes the compiler ask for a full set of texts as soon as a
 * locale is added. It does not check the length of `entries` or `tabs`, so those have to be kept
 * equal across locales by hand. Entry titles also serve as React keys and must differ within a
 * locale.
 */
export const entryPointTexts: Readonly<Record<SiteLocale, EntryPointTexts>> = {
  'en-US': {
    badge: 'Product entry points',
    title: 'AI assistance across every product entry point',
    paragraph:
      'The web application, the desktop application and authorised tools share one account, the same workspace permissions, confirmations and audit records.',
    pictureAlt: 'Live Zelmora workspace preview',
    caption: 'The web workspace and the AI assistant share one account, its permissions and its audit records.',
    entries: [
      [
        'Web AI assistant',
        'The main way in for everybody. It works under your account and its permissions, and asks before it writes.',
      ],
      [
        'Desktop local workspace',
        'Only signed desktop builds connect to a controlled local environment. Permissions and audit stay the same.',
      ],
      [
        'Connect a local agent',
        'Tools on your own machine connect once you have authorised them. MCP bridges are set up in a delivery project.',
      ],
    ],
    terminal: 'Shared CLI workflow demo',
    tabs: ['Initialize workspace', 'Sign in and confirm', 'View ledger', 'Export report'],
    copyCommand: 'Copy current CLI command',
    copy: 'Copy',
    copied: 'Copied',
  },
  'zh-CN': {
    badge: '产品入口',
    title: 'AI 助手按产品入口提供服务',
    paragraph: '网页、桌面端和经授权的工具，使用同一个账号、同样的工作区权限、操作确认和审计记录。',
    pictureAlt: 'Zelmora 工作台实际界面预览',
    caption: '网页工作台和 AI 助手共用账号、工作区权限和审计记录。',
    entries: [
      ['网页端 AI 助手', '所有用户的正式入口。业务请求按当前账号和工作区权限执行，写入之前先请您确认。'],
      ['Desktop 本地工作区', '只有签名的桌面版可以连接受控的本地环境，它不能代替网页端的权限和审计。'],
      ['一键接入本地 Agent', '本机工具经您授权后才能连接；MCP 桥接在交付项目中配置。'],
    ],
    terminal: '通用 CLI 工作流演示',
    tabs: ['初始化工作区', '登录并确认', '查看账簿', '导出报表'],
    copyCommand: '复制当前 CLI 命令',
    copy: '复制',
    copied: '已复制',
  },
  'zh-TW': {
    badge: '產品入口',
    title: 'AI 助手按產品入口提供服務',
    paragraph: '網頁、桌面端和經授權的工具，使用同一個帳號、同樣的工作區權限、操作確認和稽核記錄。',
    pictureAlt: 'Zelmora 工作區實際介面預覽',
    caption: '網頁工作區和 AI 助手共用帳號、工作區權限和稽核記錄。',
    entries: [
      ['網頁端 AI 助手', '所有使用者的正式入口。業務請求按目前帳號和工作區權限執行，寫入之前先請您確認。'],
      ['Desktop 本地工作區', '只有簽署的桌面版可以連接受控的本地環境，它不能代替網頁端的權限和稽核。'],
      ['一鍵接入本地 Agent', '本機工具經您授權後才能連接；MCP 橋接在交付專案中設定。'],
    ],
    terminal: '通用 CLI 工作流程示範',
    tabs: ['初始化工作區', '登入並確認', '查看帳簿', '匯出報表'],
    copyCommand: '複製目前 CLI 指令',
    copy: '複製',
    copied: '已複製',
  },
}

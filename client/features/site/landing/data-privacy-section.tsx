/*
 * Shows the section on data and privacy in one of three languages: a paragraph, three commitments
 * with an icon each, and a link to the documentation. All the words sit in one table by locale,
 * while the icons are shared between the languages and matched by position. The section keeps no
 * state and needs nothing but the locale.
 */
import { LockKeyIcon } from '@phosphor-icons/react/LockKey'
import { PlugsConnectedIcon } from '@phosphor-icons/react/PlugsConnected'
import { StackMinusIcon } from '@phosphor-icons/react/StackMinus'
import { docsUrl } from '#client/shell/site-links.ts'
import type { SiteLocale } from '#domain/sites.ts'
import { ArrowLink, Point, SiteSection } from '../site-frame.tsx'

/**
 * Matched by index to the commitments of each language. At place 1, for example, StackMinusIcon
 * stands beside 'Minimal learning', 最小化学习 and 最小化學習. Whoever reorders or adds a commitment has to
 * do the same here and in all three languages.
 */
const icons = [LockKeyIcon, StackMinusIcon, PlugsConnectedIcon]

/**
 * With `as const` each commitment is a pair of fixed length, so taking it apart gives a name and a
 * sentence that are both surely strings. The keys have to cover every SiteLocale, because the
 * component indexes the table without a fallback.
 */
const texts = {
  'en-US': {
    badge: 'Data & privacy',
    title: 'Financial data stays isolated by workspace',
    body: 'Security is more than a claim of strong encryption. Permission boundaries, data minimisation and learning settings that you can withdraw are built into the product.',
    link: 'View data and privacy controls',
    commitments: [
      [
        'Workspace isolation',
        "Business data and confirmed learning cases serve permission checks and recommendations inside their own workspace only, and never mix with another workspace's.",
      ],
      [
        'Minimal learning',
        "An administrator can switch off or delete the workspace's learning at any time. Common identifiers and amounts are hidden before a case serves recommendations.",
      ],
      [
        'Controlled connections',
        'Connection credentials are stored encrypted and interfaces use TLS. AI features process material only when you have enabled them and submit it.',
      ],
    ],
  },
  'zh-CN': {
    badge: '数据与隐私',
    title: '财务数据，默认按工作区隔离',
    body: '安全不只是一句“高强度加密”。权限边界、数据最小化和随时可以撤回的学习设置都做在产品里，AI 处理哪些内容也写得明明白白。',
    link: '查看数据与隐私说明',
    commitments: [
      ['工作区隔离', '业务数据和确认过的学习案例只在本工作区内用于权限判断和推荐，不与其他工作区混用。'],
      ['最小化学习', '管理员可以随时关闭或删除工作区的学习内容；常见标识和金额在用于相似推荐之前就已隐去。'],
      ['受控连接', '连接凭据加密保存，接口使用 TLS；只有您启用并提交的材料才会交给 AI 处理。'],
    ],
  },
  'zh-TW': {
    badge: '資料與隱私',
    title: '財務資料預設按工作區隔離',
    body: '安全不只是一句「高強度加密」。權限邊界、資料最小化和隨時可以撤回的學習設定都做在產品裡，AI 處理哪些內容也寫得明明白白。',
    link: '查看資料與隱私說明',
    commitments: [
      ['工作區隔離', '業務資料和確認過的學習案例只在本工作區內用於權限判斷和推薦，不與其他工作區混用。'],
      ['最小化學習', '管理員可以隨時關閉或刪除工作區的學習內容；常見識別資料和金額在用於相似推薦之前就已隱去。'],
      ['受控連接', '連接憑據加密保存，介面使用 TLS；只有您啟用並提交的資料才會交給 AI 處理。'],
    ],
  },
} as const

/**
 * The heading's text is wrapped in a span with an id of its own, since aria-labelledby needs an
 * element to point at and the heading itself is drawn by SiteSection. The section's id is what a
 * link ending in #data-privacy finds. The names of the commitments serve as keys and must differ
 * within a language.
 */
export function DataPrivacySection({ locale = 'zh-CN' }: { locale?: SiteLocale }) {
  const { badge, title, body, link, commitments } = texts[locale]
  return (
    <SiteSection
      id="data-privacy"
      aria-labelledby="data-privacy-title"
      entrance={{ isStill: true }}
      eyebrow={badge}
      title={<span id="data-privacy-title">{title}</span>}
    >
      <div className="grid grid-cols-1 gap-8">
        <p className="max-w-2xl text-base text-muted-foreground leading-relaxed">{body}</p>
        <div className="grid gap-x-8 gap-y-6 md:grid-cols-3">
          {commitments.map(([name, sentence], place) => (
            <Point key={name} icon={icons[place]} title={name}>
              {sentence}
            </Point>
          ))}
        </div>
        <ArrowLink href={docsUrl('/legal/privacy-controls.html')}>{link}</ArrowLink>
      </div>
    </SiteSection>
  )
}

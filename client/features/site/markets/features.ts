/*
 * Supplies the feature list of a regional site in the visitor's language. One function for each
 * language writes eight title and description pairs from the market's words, and featureEntries
 * turns them into entries. The three lists treat the same subjects in the same order, from
 * bookkeeping to legal review, and should stay aligned.
 */
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'
import type { FeatureEntry } from '../landing/content.ts'
import { featureEntries } from '../landing/feature-icons.ts'
import { MainFeatureCatalogue } from '../main/features.ts'
import { type Market, marketWords } from './market-profiles.ts'

type Texts = readonly (readonly [title: string, desc: string])[]

/**
 * The heading takes the short name from englishTaxes, the sentence below it the market's own tax
 * word.
 */
const english = (taxes: string, { market, currency, tax }: Market): Texts => [
  ['AI bookkeeping', 'Receipts and plain-language notes become journal drafts that you review.'],
  ['Document capture', 'Key fields are read from invoices and filing documents, and the source stays with them.'],
  ['Financial reports', `Reports in ${currency} come from books in which every figure can be traced.`],
  ['Bank reconciliation', "Bank activity is matched to journal entries, and what doesn't fit is flagged."],
  [`${taxes} workspace`, `Gather what ${tax} needs within the workspace's permission boundary.`],
  ['Filing calendar', `${market} filing deadlines stay visible to the people who handle them.`],
  ['Workspace roles', 'Accountants, founders and advisers each get the access that they need.'],
  ['Legal risk review', 'Review contracts and obligations in the same workspace, beside their evidence.'],
]

interface SimplifiedTitles {
  capture: string
  reports: string
  taxes: string
}

/**
 * The titles are prefixes or whole headings that the market's words don't provide: for hk, reports
 * gives 港币财务报表 and taxes gives 利得税工作区.
 */
const simplified = ({ capture, reports, taxes }: SimplifiedTitles, { market, currency, tax }: Market): Texts => [
  ['AI 智能记账', '票据和一句话说明变成可以复核的分录草稿。'],
  [capture, '提取发票和申报资料的关键字段，并保留来源证据。'],
  [`${reports}财务报表`, `按 ${currency} 账簿生成报表，每个数字都能追溯。`],
  ['银行对账', '银行流水与凭证匹配，对不上的会标出来。'],
  [`${taxes}工作区`, `在工作区权限之内整理${market}${tax}所需的资料。`],
  ['申报日历', `${market}的申报期限，处理它们的人随时都能看到。`],
  ['工作区角色', '会计、创始人和顾问各有自己需要的权限。'],
  ['法律风险复核', '合同和义务在同一个工作区里复核，证据就在旁边。'],
]

/**
 * Needs no table of titles, as its tax heading is made from the market's tax word itself.
 */
const traditional = ({ market, tax }: Market): Texts => [
  ['AI 智慧記帳', '上傳票據或說一句話，AI 擬好分錄，您核對後入帳。'],
  ['OCR 單據辨識', '拍照即錄，一次提取單據的關鍵欄位。'],
  ['財務報表', '資產負債表、損益表和現金流量表，按帳簿自動生成。'],
  ['銀行對帳', '匯入銀行流水，自動與憑證配對。'],
  [`${tax}合規`, `按${market}的申報週期管理${tax}底稿和提醒。`],
  ['申報日曆', `提前提醒${market}的申報期限和負責人。`],
  ['工作區角色', '會計、創辦人和顧問各有自己需要的權限。'],
  ['法律中心', '合同和義務在同一個工作區裡覆核，證據就在旁邊。'],
]

/**
 * The reports entry is put before 财务报表; for mo it names the place, for the other two the currency.
 */
const simplifiedTitles: Readonly<Record<RegionalSiteKey, SimplifiedTitles>> = {
  us: { capture: '资料采集', reports: '美元', taxes: '美国税务' },
  hk: { capture: '单据采集', reports: '港币', taxes: '利得税' },
  mo: { capture: '单据采集', reports: '澳门', taxes: '所得补充税' },
}
/**
 * Has no type of its own, but the lookup by site below stops compiling if a site is missing.
 */
const englishTaxes = { us: 'US tax', hk: 'Profits tax', mo: 'Complementary tax' }

/** The list of a regional site. The one for the United States has no traditional form and shows the main site's. */
export function regionalFeatures(site: RegionalSiteKey, locale: SiteLocale): readonly FeatureEntry[] {
  const market = marketWords(site, locale)
  if (locale === 'en-US') return featureEntries(english(englishTaxes[site], market))
  if (locale === 'zh-CN') return featureEntries(simplified(simplifiedTitles[site], market))
  // Only zh-TW gets this far. A further locale would land here too, without a compile error, so it
  // needs its own branch above.
  return site === 'us' ? MainFeatureCatalogue : featureEntries(traditional(market))
}

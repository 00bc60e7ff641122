/*
 * Gives the agent a read-only tool that answers questions about tax returns and their deadlines. A
 * sentence is first matched by patterns: it leads either to a query for stored forms or straight
 * to a fixed text about deadlines, which needs no reading. The query lists the forms, narrows them
 * by days and turns the newest into data and text. Companies outside mainland China get a pointer
 * to their own papers instead.
 */
import { Day } from '#domain/inputs.ts'
import { getJurisdictionSettings, type JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { formatAmount } from '#domain/money.ts'
import { TaxFilingFormFilter, taxFilingFormsApi } from '#domain/tax/returns/api.ts'
import { lineOf, replacedIn, TaxFilingFormStatusLabels } from '#domain/tax/returns/forms.ts'
import { formTypesFor, returnKinds, TaxFilingFormTypeLabels } from '#domain/tax/returns/kinds.ts'
import { daysOf, returnPeriodName } from '#domain/tax/returns/periods.ts'
import { type AgentTool, newestShown, tool } from '../../agent/index.ts'
import { companyJurisdiction } from '../../core/companies/jurisdiction.ts'
import { listForms } from './forms.ts'
import { preparations } from './preparations.ts'

const shown = 20
const nothingYet = '没有符合条件的申报表。请先在“税务中心”的“申报表”中按账簿生成。'
const deadlines = '各项税的申报期限和办理情况请在“日历待办”中查看。'

/** Where companies outside the mainland, which have none of these returns, prepare their own. */
function ownPapers(jurisdiction: JurisdictionCode): string {
  // A jurisdiction without settings of its own falls through to the text about the US tax file.
  const own = getJurisdictionSettings(jurisdiction)
  return own
    ? `本年度的税务资料请在[${own.workpaperLabel}](${own.workpaperHref})中整理。`
    : '要办理哪些申报、何时到期，请在[美国税务档案](/us-tax/intake)中核对。'
}

const deadlinesIn = (jurisdiction: JurisdictionCode): string =>
  jurisdiction === 'CN'
    ? deadlines
    : `税务日历只用于中国内地的公司，申报期限请以当地税务机关的通知为准。${ownPapers(jurisdiction)}`

const queryForms = tool({
  name: 'tax_filing_forms.query',
  title: '查询纳税申报表',
  description: '按类型、年度和状态查询已生成的增值税和企业所得税申报表及其各行金额，最新的在前',
  permission: taxFilingFormsApi.list.access,
  risk: 'read',
  input: TaxFilingFormFilter.extend({ start_date: Day.optional(), end_date: Day.optional() }),
  asked: ({ sentence, facts: { isGeneralTaxpayer, jurisdiction } }) => {
    // Asking when tax is due is settled before forms are considered, so that naming a tax in such
    // a question doesn't start a query.
    if (/税/.test(sentence.text) && sentence.has(/什么时候|何时|哪天|几号|截止|期限/)) {
      sentence.has(/[\p{Script=Han}]{0,5}税/u)
      sentence.has(/要?(?:申报|[报交缴])/)
      sentence.days()
      return deadlinesIn(jurisdiction)
    }
    const own = formTypesFor({ taxpayer_type: isGeneralTaxpayer ? 'general' : 'small_scale' })
    // Takes the first type, among those this kind of taxpayer files, whose pattern fits. If none
    // fits, form_type stays undefined.
    const form_type = own.find((type) => returnKinds[type].asked.test(sentence.text))
    const isAboutForms = sentence.has(/(?:纳税)?申报表/)
    const names = sentence.has(/增值税|(?<!个人)(?:企业)?所得税|(?<=[交缴].*)税/)
    const isAsked = sentence.has(/要?(?:申报|[交缴报])|多少|确认/)
    // What has to be paid now stands in the newest returns.
    const range = sentence.has(/本月|这个?月|当月/) ? {} : sentence.days()
    // Naming the returns is enough for a query. Naming only a tax needs a word of asking too, or a
    // start date with nothing else left in the sentence: “增值税多少” passes through 多少.
    if (isAboutForms || (names && (isAsked || (range.start_date && !sentence.left.length)))) {
      return { input: { form_type, ...range } }
    }
    const isAboutDays = sentence.has(/税/) && (isAsked || sentence.has(/要?申?报|截止|到期/))
    return isAboutDays && deadlinesIn(jurisdiction)
  },
  read: async ({ db, input: { start_date: from = '', end_date: until = '9999', ...input } }) => {
    const jurisdiction = await companyJurisdiction(db)
    if (jurisdiction !== 'CN') {
      const text = `这里的申报表只用于中国内地的公司。${ownPapers(jurisdiction)}`
      return { data: { forms: [], total: 0 }, text }
    }
    // Keeps forms whose days overlap the range, not just those inside it: October 2026 is kept for
    // 2026-10-15 to 2026-11-15. Days are compared as strings, and '9999' sorts after a day such as
    // '2026-12-31'.
    const all = (await listForms(db, input)).filter((form) => {
      const { start, end } = daysOf(form)
      return end >= from && start <= until
    })
    // Worked out on all forms that matched, before the cut to 20, so the mark doesn't depend on
    // how many are shown.
    const replaced = replacedIn(all)
    const forms = all.slice(0, shown).map((form) => ({
      name: `${returnPeriodName(form)} ${TaxFilingFormTypeLabels[form.form_type]}`,
      status: TaxFilingFormStatusLabels[form.status] + (replaced.has(form.id) ? '，已有更正' : ''),
      due: formatAmount(lineOf(form.form_data, 'tax_due')),
      lines: linesOf(form),
    }))
    const texts = forms.map(({ name, status, due }) => `- ${name}：应补（退）${due}，${status}`)
    const more = newestShown(shown, all.length, '张')
    // The plus binds before the ||, so nothingYet is told only if the whole text is empty.
    return { data: { forms, total: all.length }, text: texts.join('\n') + more || nothingYet }
  },
})

function linesOf({ form_type, fiscal_year, form_data }: Awaited<ReturnType<typeof listForms>>[number]) {
  // The form's own lines come first, then those that its preparation gives for the fiscal year. A
  // type with neither has an empty list.
  const lines = returnKinds[form_type].form?.lines ?? preparations[form_type].linesOf?.(fiscal_year) ?? []
  return lines.map(({ field, label }) => ({ label, amount: lineOf(form_data, field) }))
}

export const returnTools: AgentTool[] = [queryForms]

/*
 * Describes the Macau workpapers as one WorkpaperPlace and hands it to the shared WorkpapersPage,
 * which lists, creates and registers evidence from that description. The amounts and evidence
 * roles come from the WorkpaperKinds entry of this kind, so the form's amount fields and their
 * starting values are built from one list and can't drift apart. The review component travels
 * inside the description and reads a single workpaper once it is mounted with an id.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { labelIn } from '#domain/options.ts'
import { moComplementaryTaxWorkpapersApi } from '#domain/tax/workpapers/api.ts'
import { MoWorkpaperForm } from '#domain/tax/workpapers/inputs.ts'
import { lastYearEnd, WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'
import { family, type ReviewProps, type WorkpaperPlace } from './place.ts'
import { ReviewDialog } from './review-dialog.tsx'
import { WorkpapersPage } from './workpapers-page.tsx'

const kind = 'mo_complementary_tax'
const { amounts, evidenceRoles } = WorkpaperKinds[kind]
const roleLabel = labelIn(evidenceRoles, '')

function MoReview({ id, onClose }: ReviewProps) {
  // Reads under the same family as the list, which is also the name that creating a workpaper
  // passes as the one to refresh.
  const review = useRead(family, moComplementaryTaxWorkpapersApi.one, { params: { id } })
  return (
    <ReviewDialog description="仅显示待办角色；不显示附件、来源说明或门户信息。" review={review} onClose={onClose}>
      {({ checklist }) => (
        <ul className="grid list-disc gap-1 pl-5">
          {checklist.missing_evidence_roles.map((role) => (
            <li key={role}>{roleLabel(role)}</li>
          ))}
        </ul>
      )}
    </ReviewDialog>
  )
}

const place: WorkpaperPlace = {
  kind,
  api: moComplementaryTaxWorkpapersApi,
  title: '澳门所得补充税工作底稿',
  line: 'MOP · A组 · Declaração M/1 审阅清单',
  notApplicable: '当前主体不适用澳门所得补充税工作底稿。',
  notes: [
    {
      title: '专业复核边界',
      text: '仅整理 M/1 与附件审阅资料；不判断资格、不生成申报文件、不向财政局提交，也不保存门户凭据。',
    },
    {
      title: 'A组 M/1 附件清单',
      text: '年度规则、MOP 金额与证据哈希由复核人核对；政府公布的 A 组窗口为规划信息。',
      links: [{ label: '澳门政府 A 组年度申报说明', href: 'https://www.gov.mo/zh-hans/services/' }],
    },
  ],
  creation: {
    title: '新建澳门 A 组工作底稿',
    description: '金额以 MOP 填写；这是审阅资料，不是 M/1 申报。',
    schema: MoWorkpaperForm,
    fields: [
      { name: 'accounts_period_end', label: '账目期末', type: 'day' },
      ...amounts.map(({ value, label }) => ({ name: value, label, type: 'amount' as const })),
      { name: 'macau_address_reference', label: '澳门地址核验说明', type: 'text' },
    ],
    // The keys must match the field names above, and every value is text because the form holds
    // strings. On 2 April 2027 the period end starts as 2026-12-31 and each amount as '0'.
    start: (today) => ({
      accounts_period_end: lastYearEnd(kind, today),
      ...Object.fromEntries(amounts.map(({ value }) => [value, '0'])),
      macau_address_reference: '',
    }),
  },
  evidence: {
    description: '仅登记角色、SHA-256 和留存日期；不上传或展示附件。',
    sourceLabel: '受控来源编号',
    hashLabel: 'SHA-256',
    retentionLabel: '留存至',
    firstRole: 'financial_statement_annex_a',
    keepsRole: true,
    done: '证据索引已登记',
  },
  Review: MoReview,
}

export default function MoComplementaryTaxWorkpapersPage() {
  return <WorkpapersPage place={place} />
}

/*
 * Describes the Hong Kong profits tax workpaper to the shared `WorkpapersPage`: its texts, its
 * API, the form that creates one, and two components of its own. Nearly all of this is data in
 * `place`, which the page passes on as it is. The amounts and evidence roles come from
 * `WorkpaperKinds`, so form fields, starting values and the role names in the review rest on the
 * same lists. The review and the export each work from a workpaper's id.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { labelIn } from '#domain/options.ts'
import { hkProfitsTaxWorkpapersApi } from '#domain/tax/workpapers/api.ts'
import { HkWorkpaperForm } from '#domain/tax/workpapers/inputs.ts'
import { lastYearEnd, TwoTierElections, WorkpaperKinds, yearOfAssessment } from '#domain/tax/workpapers/kinds.ts'
import { ReadinessReasons } from '#domain/tax/workpapers/readiness.ts'
import { family, type ReviewProps, type WorkpaperPlace } from './place.ts'
import { ReviewDialog } from './review-dialog.tsx'
import { WorkpapersPage } from './workpapers-page.tsx'

/**
 * As a `const` it keeps its literal type, so `WorkpaperKinds[kind]` gives the amounts and roles of
 * just this kind.
 */
const kind = 'hk_profits_tax'
const { amounts, evidenceRoles } = WorkpaperKinds[kind]
const roleLabel = labelIn(evidenceRoles, '')
const reasonLabel = labelIn(ReadinessReasons, '')

function HkReview({ id, onClose }: ReviewProps) {
  // Read under `family`, which registering evidence refreshes. The function inside `ReviewDialog`
  // takes the fields apart straight away, so it must be called only once the data is there.
  const review = useRead(family, hkProfitsTaxWorkpapersApi.one, { params: { id } })
  // Any status other than 'ready_for_reviewer' reads as not ready. The reasons are listed in both
  // cases, and an empty list of evidence gets a line of its own.
  return (
    <ReviewDialog
      description="仅显示底稿元数据、证据角色和哈希；不展示附件或来源链接。"
      review={review}
      onClose={onClose}
    >
      {({ year_of_assessment, ixbrl_readiness: { status, reasons }, evidence }) => (
        <>
          <section className="grid gap-1">
            <h3 className="font-medium">{year_of_assessment} 电子申报就绪性</h3>
            <p>
              {status === 'ready_for_reviewer'
                ? '可交由复核人核对；仍不会生成或提交文件。'
                : '尚未就绪；请完成以下审阅待办。'}
            </p>
            <ul className="list-disc pl-5">
              {reasons.map((reason) => (
                <li key={reason}>{reasonLabel(reason)}</li>
              ))}
            </ul>
          </section>
          <section className="grid gap-1">
            <h3 className="font-medium">已登记证据角色</h3>
            {evidence.length === 0 && <p className="text-muted-foreground">尚未登记证据。</p>}
            <ul className="grid gap-1">
              {evidence.map((entry) => (
                <li key={entry.id} className="break-all">
                  {roleLabel(entry.evidence_role)} · <span className="font-mono text-xs">{entry.content_sha256}</span>
                </li>
              ))}
            </ul>
          </section>
          <p className="text-muted-foreground">不会生成任何提交文件，也不会向 IRD 发送数据。</p>
        </>
      )}
    </ReviewDialog>
  )
}

function ExportButton({ id }: { id: string }) {
  const { may } = usePermissions()
  const exporting = useWrite(hkProfitsTaxWorkpapersApi.exportIndex, {
    action: '导出证据索引',
    done: '哈希索引已生成',
    // Counts the entries in the answer, not those on the screen: an index with three entries is
    // reported as 3.
    more: ({ evidence }) => `已生成 ${evidence.length} 条证据索引；输出仅包含 SHA-256 与留存元数据。`,
  })
  // Comes after both hooks, because React needs them called in the same order at each render, also
  // when the permission changes. Without it there is no button at all, rather than a disabled one.
  if (!may(hkProfitsTaxWorkpapersApi.exportIndex)) return null
  return (
    <Button
      type="button"
      variant="outline"
      size="sm"
      disabled={exporting.isPending}
      onClick={() => exporting.mutate({ params: { id } })}
    >
      导出哈希索引
    </Button>
  )
}

/**
 * In the creation form the year of assessment follows the end of the accounts period through
 * `yearOfAssessment`. The amount fields are made from `amounts`, with each `value` as the field's
 * name; `start` uses the same names as keys, so an amount added to that list gets both a field and
 * a starting value.
 */
const place: WorkpaperPlace = {
  kind,
  api: hkProfitsTaxWorkpapersApi,
  title: '香港利得税工作底稿',
  line: '为香港主体整理年度审阅事实、证据索引和签署准备情况。',
  notApplicable: '当前主体不适用香港利得税工作底稿。',
  notes: [
    {
      title: '专业复核边界',
      text: '仅供资料组织和专业复核，不判断来源地、扣除资格、豁免资格或申报结果；Zelmora 不向 IRD 提交报表，也不保存门户凭据。',
    },
    {
      title: '电子申报就绪性仅作核对',
      text: '在财务报表、税项计算表、除税前利润与应评税利润／经调整亏损的映射齐备前，底稿保持审阅待办；未安装受支持的分类法适配器时不会生成任何提交文件。',
    },
    {
      title: '官方规则来源',
      text: '规则版本固定在工作底稿中，涉及资格的判断须由授权复核人确认。',
      links: [
        { label: 'IRD 利得税说明', href: 'https://www.ird.gov.hk/chs/tax/bus_pft.htm' },
        { label: 'IRD 两级制税率说明', href: 'https://www.ird.gov.hk/chs/faq/2tr.htm' },
      ],
    },
  ],
  creation: {
    title: '新建香港利得税工作底稿',
    description: '金额以 HKD 填写；该底稿是审阅资料，不是申报表。',
    schema: HkWorkpaperForm,
    fields: [
      {
        name: 'year_of_assessment',
        label: '课税年度',
        type: 'text',
        follows: { day: 'accounts_period_end', by: yearOfAssessment },
      },
      { name: 'accounts_period_end', label: '账目期末', type: 'day' },
      ...amounts.map(({ value, label }) => ({ name: value, label, type: 'amount' as const })),
      {
        name: 'two_tier_election',
        label: '两级制选举',
        type: 'choice',
        options: TwoTierElections,
      },
    ],
    // Starts from the last year end as of `today` and derives the year of assessment from it with
    // the function that `follows` uses, so the two fields agree before anybody types. Amounts
    // start as the text '0', not as a number.
    start: (today) => {
      const accounts_period_end = lastYearEnd(kind, today)
      return {
        year_of_assessment: yearOfAssessment(accounts_period_end),
        accounts_period_end,
        ...Object.fromEntries(amounts.map(({ value }) => [value, '0'])),
        two_tier_election: 'not_elected',
      }
    },
  },
  evidence: {
    description: '仅登记受控来源说明、内容哈希和留存日期；不会上传或显示附件。',
    sourceLabel: '来源说明',
    hashLabel: 'SHA-256 内容哈希',
    retentionLabel: '留存截止日',
    firstRole: 'financial_statements',
    done: '证据索引已登记；仅保留来源说明、SHA-256 与留存日期。',
  },
  Review: HkReview,
  ExportButton,
}

export default function HkProfitsTaxWorkpapersPage() {
  // `place` is made once for the module, so the page gets the same object at each render.
  return <WorkpapersPage place={place} />
}

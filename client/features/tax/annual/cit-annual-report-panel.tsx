/*
 * Lets people choose a year, shows its annual income tax report and offers downloads, an analysis
 * and a preview dialog. The chosen year drives the read; its report feeds the cards on the page,
 * the dialog and the actions, which are absent until there is a report. The main button reads the
 * report afresh and opens the dialog if that succeeds. An analysis comes back through a callback,
 * is held in state here and is shown in the dialog beside the report of the same year.
 */
import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { MicrosoftExcelLogoIcon } from '@phosphor-icons/react/MicrosoftExcelLogo'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { useLastChoice } from '#client/core/workspace/last-choice.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { FilterBar } from '#client/ui/filter-bar.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import { PageActions } from '#client/ui/page-actions.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { LoadingSkeleton } from '#client/ui/skeleton.tsx'
import { yearOf } from '#domain/dates.ts'
import { ownWords } from '#domain/failures.ts'
import type { TaxAnnualReport } from '#domain/tax/annual/api.ts'
import { PersonalIncomeNotice } from '../personal-income-notice.tsx'
import { AnalysisPanel, BasicInformation, MainForm, ManualItems } from './annual-preview.tsx'
import {
  type HeldAnalysis,
  tellFailure,
  useAnnualAnalysis,
  useAnnualFiles,
  useTaxAnnualReport,
} from './annual-report.ts'

/** The year's income tax as the authority's form has it, from the books. */
export default function CitAnnualReportPanel() {
  const workspace_id = useWorkspaceId()
  const thisYear = yearOf(useToday())
  // This year and the four before it, newest first: 2026 gives 2026 down to 2022. They are strings
  // because the select's options and the remembered choice work with strings; `year` below is the
  // number that requests and comparisons need.
  const years = Array.from({ length: 5 }, (_, index) => String(thisYear - index))
  // Last year is the default, as an annual report is normally made once its year is over.
  const [chosen, choose] = useLastChoice('tax-annual-report', years, String(thisYear - 1))
  const year = Number(chosen)
  const asked = useTaxAnnualReport(year)
  const report = asked.data
  const [isOpen, setOpen] = useState(false)
  // One analysis is held at a time, so a new one replaces that of another year. It is not cleared
  // when the year changes; the comparison of years in the dialog keeps it from showing under the
  // wrong one.
  const [analysis, setAnalysis] = useState<HeldAnalysis>()
  const [isAnalysisOpen, setAnalysisOpen] = useState(false)
  const { workbook, saveData } = useAnnualFiles()
  // The analysis is kept and unfolded whichever year it is for, but the dialog opens just for a
  // match. If 2025 was asked for and 2023 is now chosen, nothing pops up, and the text can still
  // be seen in the preview of 2025.
  const analysing = useAnnualAnalysis((made) => {
    setAnalysis(made)
    setAnalysisOpen(true)
    // Only the preview shows it.
    if (made.year === year) setOpen(true)
  })

  async function generate() {
    // `refetch` resolves with the error in its result rather than throwing, so the error has to be
    // looked at here. The presence of a report would prove nothing: after a failed refetch the
    // earlier data can still be there, and opening the dialog then would pass it off as newly
    // made.
    const { error } = await asked.refetch()
    if (error) tellFailure('生成失败')(error)
    else setOpen(true)
  }
  // The main form's figures are sent along, so the analysis is about what is on the screen. The
  // answer is handled by the callback given to `useAnnualAnalysis` above.
  const analyse = ({ a100000 }: TaxAnnualReport) =>
    analysing.mutate({ body: { workspace_id, year, a100000_data: a100000 } })

  // The error text takes the place of the figures just when there is no report to show. If a
  // refetch fails while one is held, the figures stay and the toast from `generate` tells of the
  // failure. The dialog likewise needs both a report and `isOpen`, so it cannot appear empty. The
  // list of manual items is rendered after a check of its length, in the card and in the dialog
  // alike.
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <h2 className="sr-only">企业所得税年报</h2>
      <PersonalIncomeNotice />
      <FilterBar
        search={
          <NativeSelect
            aria-label="年度"
            className="w-32 shrink-0"
            value={year}
            onChange={({ target }) => choose(target.value)}
          >
            {years.map((offered) => (
              <option key={offered} value={offered}>
                {offered} 年度
              </option>
            ))}
          </NativeSelect>
        }
        actions={
          <PageActions
            actions={
              report
                ? [
                    { label: '下载数据', icon: DownloadSimpleIcon, run: () => saveData(report) },
                    {
                      label: '下载申报表 Excel',
                      icon: MicrosoftExcelLogoIcon,
                      isDisabled: workbook.isPending,
                      // The workbook takes time to make, so its action is disabled while pending
                      // to prevent a second download on top of the first. Saving the JSON is done
                      // within the click and needs no such lock.
                      run: () => workbook.mutate(report),
                    },
                    {
                      label: analysing.isPending ? 'AI 分析中...' : 'AI 辅助分析',
                      icon: SparkleIcon,
                      isDisabled: analysing.isPending,
                      run: () => analyse(report),
                    },
                  ]
                : []
            }
            main={{
              label: asked.isLoading ? '生成中...' : '生成税务年报',
              icon: ArrowsClockwiseIcon,
              isDisabled: asked.isLoading,
              // `generate` reports its own failure, so its promise is deliberately let go with
              // `void`.
              run: () => void generate(),
            }}
          />
        }
      />
      {asked.isLoading && <LoadingSkeleton variant="table" count={8} label="正在生成税务年报" />}
      {asked.error && !report && (
        <p role="status" className="text-destructive text-sm">
          无法加载 {year} 年度的数据：{ownWords(asked.error, '请稍后重试')}
        </p>
      )}
      {report && (
        <div className="@container">
          <div className="grid @min-4xl:grid-cols-[3fr_2fr] grid-cols-1 items-start gap-3">
            <Card className="p-card">
              <MainForm {...report} />
            </Card>
            <Card className="grid gap-4 p-card">
              <BasicInformation {...report} />
              {report.needsManualInput.length > 0 && <ManualItems items={report.needsManualInput} />}
            </Card>
          </div>
        </div>
      )}
      <p className="text-muted-foreground text-xs">
        基于财务数据自动生成企业所得税年度纳税申报表（A类）。
        <strong className="font-medium">说明：</strong>
        系统自动从财务数据中提取营业收入、成本、费用、利润等信息。 应纳税所得额和应纳所得税额需人工填写纳税调整项。
      </p>
      {report && isOpen && (
        <Dialog open onOpenChange={setOpen}>
          <DialogContent className="sm:max-w-3xl">
            <DialogHeader>
              <DialogTitle>税务年报预览 - {report.year} 年度</DialogTitle>
              <DialogDescription>企业所得税年度纳税申报表（A类）数据预览</DialogDescription>
            </DialogHeader>
            <BasicInformation {...report} />
            <MainForm {...report} />
            {analysis?.year === report.year && (
              <AnalysisPanel analysis={analysis} isOpen={isAnalysisOpen} onOpenChange={setAnalysisOpen} />
            )}
            {report.needsManualInput.length > 0 && <ManualItems items={report.needsManualInput} />}
            <DialogFooter>
              <Button type="button" variant="outline" onClick={() => setOpen(false)}>
                关闭
              </Button>
              <Downloads report={report} />
            </DialogFooter>
          </DialogContent>
        </Dialog>
      )}
    </PageContainer>
  )
}

/**
 * The dialog's own pair of download buttons, mounted just while the dialog is open. It calls
 * `useAnnualFiles` itself, so the panel has to pass nothing but the report. Just the workbook
 * button has a waiting state, because the JSON is written at once.
 */
function Downloads({ report }: { report: TaxAnnualReport }) {
  const { workbook, saveData } = useAnnualFiles()
  return (
    <>
      <Button type="button" variant="outline" onClick={() => saveData(report)}>
        <DownloadSimpleIcon aria-hidden />
        下载数据
      </Button>
      <Button type="button" variant="outline" disabled={workbook.isPending} onClick={() => workbook.mutate(report)}>
        {workbook.isPending ? <LoadingIndicator label="正在下载" /> : <MicrosoftExcelLogoIcon aria-hidden />}
        下载申报表 Excel
      </Button>
    </>
  )
}

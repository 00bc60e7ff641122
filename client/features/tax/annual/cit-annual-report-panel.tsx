import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { InfoIcon } from '@phosphor-icons/react/Info'
import { MicrosoftExcelLogoIcon } from '@phosphor-icons/react/MicrosoftExcelLogo'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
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
  const [chosen, choose] = useState<number>()
  const year = chosen ?? thisYear - 1
  const asked = useTaxAnnualReport(year)
  const report = asked.data
  const [isOpen, setOpen] = useState(false)
  const [analysis, setAnalysis] = useState<HeldAnalysis>()
  const [isAnalysisOpen, setAnalysisOpen] = useState(false)
  const analysing = useAnnualAnalysis((made) => {
    setAnalysis(made)
    setAnalysisOpen(true)
    // Nothing on the page itself shows it.
    if (made.year === year) setOpen(true)
  })

  async function generate() {
    const { error } = await asked.refetch()
    if (error) tellFailure('生成失败')(error)
    else setOpen(true)
  }
  const analyse = ({ a100000 }: TaxAnnualReport) =>
    analysing.mutate({ body: { workspace_id, year, a100000_data: a100000 } })

  return (
    <PageContainer>
      <Card>
        <CardBar title={<h2>企业所得税年报</h2>} note="基于财务数据自动生成企业所得税年度纳税申报表（A类）" />
        <div className="grid grid-cols-1 gap-4 p-card">
          <PersonalIncomeNotice />
          <div className="flex flex-wrap items-center gap-2 max-sm:grid max-sm:grid-cols-2">
            <NativeSelect
              aria-label="年度"
              className="w-32 max-sm:w-full"
              value={year}
              onChange={({ target }) => choose(Number(target.value))}
            >
              {Array.from({ length: 5 }, (_, index) => thisYear - index).map((offered) => (
                <option key={offered} value={offered}>
                  {offered} 年度
                </option>
              ))}
            </NativeSelect>
            <Button type="button" disabled={asked.isLoading} onClick={() => void generate()}>
              {asked.isLoading && <LoadingIndicator label="正在生成" />}
              {asked.isLoading ? '生成中...' : '生成税务年报'}
            </Button>
            {report && (
              <>
                <Downloads report={report} />
                <Button type="button" variant="outline" disabled={analysing.isPending} onClick={() => analyse(report)}>
                  {analysing.isPending ? <LoadingIndicator label="正在分析" /> : <SparkleIcon aria-hidden />}
                  {analysing.isPending ? 'AI 分析中...' : 'AI 辅助分析'}
                </Button>
              </>
            )}
          </div>
          {asked.error && !report && (
            <p role="status" className="text-destructive text-sm">
              无法加载 {year} 年度的数据：{ownWords(asked.error, '请稍后重试')}
            </p>
          )}
          <Alert>
            <InfoIcon aria-hidden />
            <AlertDescription>
              <strong>说明：</strong>
              系统自动从财务数据中提取营业收入、成本、费用、利润等信息。
              应纳税所得额和应纳所得税额需人工填写纳税调整项。
            </AlertDescription>
          </Alert>
        </div>
      </Card>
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

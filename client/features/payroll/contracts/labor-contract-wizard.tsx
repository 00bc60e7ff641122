/*
 * Leads the user from the parties through pay and optional clauses to a preview of the finished
 * contract. One form holds the values for all steps, and `step` picks the group of fields that is
 * rendered. On the clause step compose sends the draft to validation and, only if that passes, to
 * generation; the returned text fills the preview and can be saved as a PDF. What validation found
 * is shown below the clauses after a refusal and above the preview after a pass.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useState } from 'react'
import { useForm } from 'react-hook-form'
import { saveTextPdf } from '#client/core/files/paper.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Form } from '#client/ui/form.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Desk, linesOfPaper, Paper } from '#client/ui/paper.tsx'
import { Steps } from '#client/ui/steps.tsx'
import { TEMPLATE_DISCLAIMER } from '#domain/ai/labels.ts'
import type { LaborContractValidation } from '#domain/payroll/contracts/check.ts'
import { LaborContractTypeLabels } from '#domain/payroll/contracts/types.ts'
import { ClauseFields, PartyFields, PayFields } from './draft-fields.tsx'
import { type DraftValues, draftBody, emptyDraft } from './draft-form.ts'
import { useGenerateLaborContract, useValidateLaborContract } from './labor-contracts.ts'

/**
 * Index of the preview, counted from 0. The button for the next step stops at 2, so the way
 * forward from there is a compose that succeeds.
 */
const lastStep = 3

/** Draws up a contract of employment that keeps the law. Render it while it is open. */
export function LaborContractWizard({ onClose }: { onClose: () => void }) {
  const company = useWorkspace().currentWorkspace
  // The defaults are taken when the form is first set up; a later change of the workspace doesn't
  // overwrite what was typed.
  const form = useForm<DraftValues>({ defaultValues: emptyDraft(company) })
  // Watching the whole form renders again on each change, which keeps the outcomes in the step
  // list and the body that compose builds up to date.
  const values = form.watch()
  // The initialiser runs once for each mount, so every request of this wizard carries the same id,
  // also after a refusal or a step back.
  const [draftId] = useState(() => crypto.randomUUID())
  const [step, setStep] = useState(0)
  // The answer to the latest validation, undefined before the first. A request that fails leaves
  // it as it was.
  const [checked, setChecked] = useState<LaborContractValidation>()
  const [content, setContent] = useState('')
  const validating = useValidateLaborContract()
  const generating = useGenerateLaborContract()
  const isBusy = validating.isPending || generating.isPending
  // Leaving needs a question only after an edit and before the preview: once that is shown, the
  // contract is already in the list and closing loses nothing.
  const { leave, question } = useLeaveQuestion(step < lastStep && form.formState.isDirty)

  // Rejects when either request fails, and then nothing after the failed line runs, so the user
  // stays on the clause step and can press again. The button catches the rejection.
  const compose = async () => {
    // Built once for both requests, so what is generated is what was validated, even if a field
    // changes in between.
    const body = draftBody(values, draftId)
    const result = await validating.mutateAsync({ body })
    setChecked(result)
    // Only `ok` decides. Warnings that come with a pass don't stop the contract and are shown
    // above the preview.
    if (!result.ok) return
    // The text is awaited and stored before the step changes, so the preview doesn't open without
    // it.
    setContent((await generating.mutateAsync({ body })).content)
    setStep(lastStep)
  }
  // An untouched name is '' and not null, hence `||`: without a name the file is called after the
  // contract type and 劳动者.
  const name = `${LaborContractTypeLabels[values.contract_type]}_${values.employee_name || '劳动者'}`
  // Works from the text already received, so a download doesn't generate the contract again.
  const saving = useWork(() => saveTextPdf(name, content), { action: '下载 PDF', done: 'PDF 已下载' })

  // The order must match the step numbers compared below: the third entry is step 2, where compose
  // is offered, and the fourth is `lastStep`.
  const steps = [
    { title: '基本信息', outcome: values.employee_name },
    { title: '岗位薪资', outcome: values.position },
    { title: '可选条款' },
    { title: '预览下载' },
  ]
  return (
    <Dialog open onOpenChange={() => leave(onClose)}>
      <DialogContent aria-describedby={undefined} className="max-w-3xl">
        <DialogHeader>
          <DialogTitle>新建劳动合同</DialogTitle>
        </DialogHeader>
        <Form {...form}>
          <div className="rounded-card border">
            <Steps steps={steps} current={step} onGoBack={setStep}>
              {step === 0 && <PartyFields control={form.control} values={values} />}
              {step === 1 && <PayFields control={form.control} values={values} />}
              {step === 2 && (
                <>
                  <ClauseFields control={form.control} values={values} />
                  {checked && !checked.ok && <Findings {...checked} />}
                </>
              )}
              {step === lastStep && (
                <div className="grid gap-3">
                  {checked && <Findings {...checked} />}
                  <p className="text-muted-foreground text-xs">
                    合同已存入劳动合同列表。{TEMPLATE_DISCLAIMER}建议在签署前咨询执业律师。
                  </p>
                  <Desk>
                    <Paper label="劳动合同" lines={linesOfPaper(content)} />
                  </Desk>
                </div>
              )}
            </Steps>
          </div>
        </Form>
        <DialogFooter>
          <Button
            type="button"
            variant="outline"
            disabled={isBusy}
            onClick={() => (step === 0 ? leave(onClose) : setStep(step - 1))}
          >
            {step === 0 ? '取消' : '上一步'}
          </Button>
          {step < 2 && (
            <Button type="button" onClick={() => setStep(step + 1)}>
              下一步
            </Button>
          )}
          {step === 2 && (
            <Button type="button" disabled={isBusy} onClick={() => void compose().catch(() => undefined)}>
              {isBusy && <LoadingIndicator label="正在生成" />}
              生成预览
            </Button>
          )}
          {step === lastStep && (
            <Button type="button" variant="outline" disabled={saving.isPending} onClick={() => saving.mutate()}>
              <DownloadSimpleIcon aria-hidden />
              下载 PDF
            </Button>
          )}
        </DialogFooter>
        {question}
      </DialogContent>
    </Dialog>
  )
}

/**
 * A pass without warnings shrinks to one line. Everything else gives two lists, of which an empty
 * one vanishes, so a pass with one warning shows only 提醒.
 */
function Findings({ ok, errors, warnings }: LaborContractValidation) {
  if (ok && warnings.length === 0)
    return (
      <p className="flex items-center gap-1.5 text-sm text-success">
        <CheckCircleIcon aria-hidden className="size-icon" />
        合规校验通过
      </p>
    )
  // The top margin parts the lists from the clause fields; above the preview they come first and
  // drop it.
  return (
    <div className="mt-3 grid gap-2 first:mt-0">
      <Notes label="错误" notes={errors} className="border-destructive/40 bg-destructive/10 text-destructive" />
      <Notes label="提醒" notes={warnings} className="border-warning/40 bg-warning/10" />
    </div>
  )
}

/**
 * An empty list gives false, which React renders as nothing. The text of a note is also its key,
 * so the notes of one list have to differ from each other.
 */
const Notes = ({ label, notes, className }: { label: string; notes: readonly string[]; className: string }) =>
  notes.length > 0 && (
    <ul aria-label={label} className={cn('grid gap-1 rounded-alert border p-2.5 text-sm', className)}>
      {notes.map((note) => (
        <li key={note} className="flex gap-1.5">
          <WarningCircleIcon aria-hidden className="mt-0.5 size-icon shrink-0" />
          {note}
        </li>
      ))}
    </ul>
  )

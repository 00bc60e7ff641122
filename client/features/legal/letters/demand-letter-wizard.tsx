/*
 * Leads through three steps: the debt, the way of collecting it, and a preview that can be
 * downloaded. One form holds all the values, and the paper beside it is written anew from them
 * until the service returns the finished text. From then on the preview carries the content
 * together with the request that it came from, and the download stores exactly that request. The
 * PDF is written first and the record is saved after it, so a failed save doesn't cost the user
 * the file.
 */
import { useEffect, useState } from 'react'
import { useForm } from 'react-hook-form'
import { savePdf } from '#client/core/files/export-table.ts'
import { drawText } from '#client/core/files/paper.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Form } from '#client/ui/form.tsx'
import { linesOfPaper, Paper } from '#client/ui/paper.tsx'
import { Steps } from '#client/ui/steps.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { DemandLetterPreview } from '#domain/legal/letters/api.ts'
import { DeliveryMethodLabels, DemandLetterToneLabels } from '#domain/legal/letters/kinds.ts'
import { demandLetterText } from '#domain/legal/letters/text.ts'
import { formatAmount, parseAmount } from '#domain/money.ts'
import { hasVisibleSigns } from '#domain/text.ts'
import { WizardButtons, WizardFrame, type WizardPlace, WizardRoom } from '../papers/wizard-frame.tsx'
import { CollectionFields, letterTones } from './collection-fields.tsx'
import { DebtFields } from './debt-fields.tsx'
import { drawDeliveryRecord } from './delivery-record.ts'
import { useGenerateDemandLetter, useOwnAccount, useSaveDemandLetter } from './demand-letters.ts'
import { LegalPath } from './legal-path.tsx'
import { emptyLetter, interestOf, type LetterValues, letterBody, unfinishedLetter } from './letter-form.ts'

interface DemandLetterWizardProps extends WizardPlace {
  /** What is known of the debt where the wizard is opened from it. */
  start?: Partial<LetterValues>
}

interface Preview extends DemandLetterPreview {
  /** What the letter was written from: it is kept with the same figures, on whichever day. */
  body: ReturnType<typeof letterBody>
  /**
   * Made once for each preview: downloading the same preview again sends the same id, while a
   * newly generated one gets its own.
   */
  draftId: string
}

/** From a debt to a letter that can be sent, with the sheet that proves its arrival. */
export function DemandLetterWizard({ start, dialogTitle, onClose }: DemandLetterWizardProps) {
  const company = useWorkspace().currentWorkspace
  const today = useToday()
  // Defaults are read when the form is created, so a later change of company doesn't reset what
  // was typed. What `start` brings wins over the company's data and, being a default, doesn't make
  // the form dirty.
  const form = useForm<LetterValues>({ defaultValues: { ...emptyLetter(company), ...start } })
  const values = form.watch()
  // What is filled in isn't missing any more.
  useEffect(
    () =>
      form.subscribe({
        formState: { values: true },
        // A notice without a field name belongs to no single field and is passed over.
        callback: ({ name }) => name && form.clearErrors(name as keyof LetterValues),
      }),
    [form],
  )
  const ownAccount = useOwnAccount()
  // The account arrives after the form is there. It is filled in only while the account number is
  // empty, so neither typed text nor the invoicing data are overwritten. The holder is replaced
  // only if the bank account names one; otherwise the company's name stays.
  useEffect(() => {
    if (!ownAccount || form.getValues('creditor_account')) return
    const { bank_name, account_number, account_holder } = ownAccount
    form.setValue('creditor_bank', bank_name)
    form.setValue('creditor_account', account_number)
    if (account_holder) form.setValue('creditor_account_name', account_holder)
  }, [ownAccount, form])
  const [step, setStep] = useState(0)
  const [preview, setPreview] = useState<Preview>()
  const [isKept, setKept] = useState(false)
  const generating = useGenerateDemandLetter()
  const saving = useSaveDemandLetter()
  // Asks only about changes that would be lost. The bank account above is set without shouldDirty,
  // so it raises no question by itself, and a letter that has been stored raises none either.
  const { leave, question } = useLeaveQuestion(form.formState.isDirty && !isKept)
  // With || an empty legal name falls back to the short name too, which ?? would let through.
  const creditor = company?.legal_name || company?.name || ''

  // Takes the preview as its argument, while the file name and the delivery record use the form's
  // current values. These agree because the last step shows no fields, and the way back to it
  // leads through generating again.
  const download = useWork(
    async ({ content, body, draftId }: Preview) => {
      const name = `催款函_${values.debtor_name || '债务方'}_第${values.letter_number}封`
      // The letter comes first, since the delivery record adds its own page behind it. If writing
      // the file fails, the save below isn't reached.
      await savePdf(name, 'portrait', (pdf) => {
        drawText(pdf, content)
        drawDeliveryRecord(pdf, values, { name: creditor, today })
      })
      // The paper is there by now; whoever asked has been told when only its record failed.
      const kept = await saving
        .mutateAsync({ body: { ...body, generated_content: content, draft_id: draftId } })
        .catch(() => null)
      // After a failed save the letter counts as not kept, so leaving still asks and the button
      // can be pressed again.
      setKept(kept !== null)
    },
    { action: '下载 PDF' },
  )
  // The download waits for the save, so it covers that as well.
  const isBusy = generating.isPending || download.isPending

  const generate = async () => {
    // Taken once, before the request, so that what is stored later has the same interest as the
    // text, even when the download happens on another day.
    const body = letterBody(values, today)
    const letter = await generating.mutateAsync({ body })
    // Reached only when the service has answered. On failure the wizard stays at the second step,
    // with any earlier preview unchanged.
    setPreview({ ...letter, body, draftId: crypto.randomUUID() })
    setKept(false)
    setStep(2)
  }
  // Fills several fields at once from a known debt. They are marked as changed, so leaving asks
  // about them, and all messages are cleared together.
  const take = (known: Partial<LetterValues>) => {
    for (const [name, value] of Object.entries(known) as [keyof LetterValues, string][])
      form.setValue(name, value, { shouldDirty: true })
    form.clearErrors()
  }
  // Checks the three fields without which no letter can be written. A principal of zero counts as
  // missing just like one that can't be read, because parseAmount then gives 0n or null and both
  // are falsy. The focus goes to the first gap in the order of this list.
  const checkDebt = () => {
    const missing = (['debtor_name', 'principal', 'debt_reason'] as const).filter((name) =>
      name === 'principal' ? !parseAmount(values.principal) : !hasVisibleSigns(values[name]),
    )
    for (const name of missing) form.setError(name, { message: '请填写此项' })
    if (missing.length === 0) return setStep(1)
    // The list isn't empty here; the fallback only satisfies the type.
    form.setFocus(missing[0] ?? 'debtor_name')
    toast('请填写债务方名称、欠款本金和欠款原因', { variant: 'warning' })
  }
  const goOn = () => {
    // Steps count from 0. A failed generation is caught so that it leaves no unhandled rejection.
    if (step === 0) checkDebt()
    else if (step === 1) void generate().catch(() => undefined)
    else if (preview) download.mutate(preview)
  }

  // Going back keeps the old preview in memory, so the step has to be checked too: on the earlier
  // steps the paper must follow the fields again.
  const isDone = step === 2 && preview !== undefined
  const steps = [
    { title: '债务信息', outcome: `${formatAmount(parseAmount(values.principal) ?? 0n)} · ${values.debtor_name}` },
    { title: '催收设置', outcome: `第 ${values.letter_number} 封 · ${DeliveryMethodLabels[values.delivery_method]}` },
    { title: '预览下载' },
  ]
  return (
    <Form {...form}>
      <WizardRoom dialogTitle={dialogTitle} onClose={() => leave(onClose)}>
        <WizardFrame
          steps={
            <>
              <Steps steps={steps} current={step} onGoBack={setStep}>
                {step === 0 && <DebtFields control={form.control} values={values} onTake={take} />}
                {step === 1 && <CollectionFields control={form.control} values={values} />}
                {isDone && <Outcome values={values} interest={preview.interest} />}
              </Steps>
              <LegalPath values={values} />
            </>
          }
          buttons={
            <WizardButtons
              back={step === 0 ? '取消' : '上一步'}
              next={['下一步', '生成预览', '下载 PDF 并保存'][step] ?? ''}
              isBusy={isBusy}
              onBack={() => (step === 0 ? leave(onClose) : setStep(step - 1))}
              onNext={goOn}
            />
          }
          title="催款函"
          note="附送达记录表"
        >
          <Paper
            label="催款函"
            lines={linesOfPaper(
              isDone
                ? preview.content
                : demandLetterText(unfinishedLetter(values), interestOf(values, today), creditor, today),
            )}
          />
        </WizardFrame>
        {question}
      </WizardRoom>
    </Form>
  )
}

/**
 * The interest is the figure that the service returned with the text, not the estimate from the
 * form. The principal still comes from the form.
 */
const Outcome = ({ values, interest }: { values: LetterValues; interest: string }) => (
  <div className="grid justify-items-start gap-2.5 text-sm">
    <ToneBadge tone={letterTones[values.letter_number]}>{DemandLetterToneLabels[values.letter_number]}</ToneBadge>
    <p>
      本金：{formatAmount(parseAmount(values.principal) ?? 0n)} + 利息：{formatAmount(interest)}
    </p>
    <p className="rounded-alert border border-warning/40 bg-warning/10 p-2.5 text-xs">
      本函内容由预设模板拼装，非人工智能产出。本函仅供参考，不构成法律意见。催款函送达后可中断诉讼时效，建议妥善保存送达凭证。如涉及重大债务，建议咨询执业律师。
    </p>
  </div>
)

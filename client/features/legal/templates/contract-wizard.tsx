/*
 * Leads through four steps: choose a template, fill in its variables, tick clauses, see the
 * generated contract. Values typed by the user are laid over those from the company's record, and
 * the paper beside the steps is composed from them on each render. Leaving step 1 asks the server
 * to check the values, leaving step 2 asks it to generate; the step moves on only when that
 * succeeds. Once generated, the paper shows the server's text instead of the local draft.
 */
import { CopyIcon } from '@phosphor-icons/react/Copy'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { useMemo, useState } from 'react'
import { copyText } from '#client/core/copy-text.ts'
import { saveTextPdf } from '#client/core/files/paper.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Button } from '#client/ui/button.tsx'
import { linesOfPaper, Paper } from '#client/ui/paper.tsx'
import { Steps } from '#client/ui/steps.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { TEMPLATE_DISCLAIMER } from '#domain/ai/labels.ts'
import { contractLines, faultsIn } from '#domain/legal/templates/compose.ts'
import type { ContractValues, GeneratedContract } from '#domain/legal/templates/template.ts'
import { plainText } from '#domain/paper/words.ts'
import { WizardButtons, WizardFrame, type WizardPlace, WizardRoom } from '../papers/wizard-frame.tsx'
import { ClauseChoice } from './clause-choice.tsx'
import {
  filledFrom,
  useContractClauses,
  useContractTemplates,
  useGenerateContract,
  useValidateContract,
} from './contract-templates.ts'
import { TemplateChoice } from './template-choice.tsx'
import { VariableFields } from './variable-fields.tsx'

/**
 * Steps count from 0, so 3 is the fourth one, with the result. Labels and titles below are in this
 * same order.
 */
const lastStep = 3

/** From a template to a contract that can be signed; the paper fills while one types. */
export function ContractWizard({ dialogTitle, onClose }: WizardPlace) {
  const company = useWorkspace().currentWorkspace
  const templates = useContractTemplates()
  const [step, setStep] = useState(0)
  const [templateId, setTemplateId] = useState<string>()
  // Only what the user entered, without the values from the company's record. The question on
  // leaving depends on that: values filled in by themselves are no work to lose.
  const [typed, setTyped] = useState<ContractValues>({})
  const [ticked, setTicked] = useState<readonly string[]>([])
  // From the last check by the server; the live count of gaps is worked out separately.
  const [errors, setErrors] = useState<readonly string[]>([])
  // The variable whose field had the focus last. At the clause step the paper gets the name of the
  // clause ticked last instead.
  const [current, setCurrent] = useState<string>()
  const [contract, setContract] = useState<GeneratedContract>()
  const template = templates.data?.find(({ id }) => id === templateId)
  // Without a template the type is undefined, and the clauses aren't read yet.
  const clauses = useContractClauses(template?.contract_type)
  const validating = useValidateContract()
  const generating = useGenerateContract()
  const isBusy = validating.isPending || generating.isPending
  // Asks before closing only if something was typed and the contract isn't made yet; after that,
  // closing goes straight through.
  const { leave, question } = useLeaveQuestion(step < lastStep && Object.keys(typed).length > 0)

  // The order of the spreads matters: a typed value wins over the company's for the same name.
  // Memoised so that the record is read again only when one of the three changes.
  const values = useMemo(
    () => ({ ...(template && filledFrom(company, template)), ...typed }),
    [company, template, typed],
  )
  // Worked out locally for the note above the paper. It doesn't hold the next button back; the
  // server's check decides.
  const gaps = template ? faultsIn(template, values).length : 0
  // Goes through the ticks, not the clauses, to keep the order of ticking. An id that isn't in the
  // loaded list adds nothing, so the paper can be drawn while clauses are still loading.
  const added = ticked.flatMap((wanted) => clauses.data?.find(({ id }) => id === wanted) ?? [])

  const choose = (id: string | undefined) => {
    // Choosing the same template again must not wipe what was typed for it.
    if (id === templateId) return
    setTemplateId(id)
    setTyped({})
    setTicked([])
    setErrors([])
  }
  const check = async (template_id: string) => {
    // Sends the merged values, so the server also sees what came from the company's record. A
    // failed request throws here and leaves step and errors as they were.
    const result = await validating.mutateAsync({ body: { template_id, variables: values } })
    // Set after a passed check too, where it clears the messages of an earlier one.
    setErrors(result.errors)
    if (result.ok) setStep(2)
    else toast('请补充必填字段', { variant: 'warning' })
  }
  const generate = async (template_id: string) => {
    // The field is left out entirely when nothing is ticked.
    const clause_ids = ticked.length > 0 ? { clause_ids: [...ticked] } : {}
    // The contract is stored before the step changes; if the request fails, neither happens and
    // the user stays with the clauses.
    setContract(await generating.mutateAsync({ body: { template_id, variables: values, ...clause_ids } }))
    setStep(lastStep)
  }
  const goOn = () => {
    // The contract is done, so this closes without the question on leaving.
    if (step === lastStep) return onClose()
    if (!template) return
    // Whoever asked has been told of a failure; the wizard stays where it is, with all that was typed.
    if (step === 1) void check(template.id).catch(() => undefined)
    else if (step === 2) void generate(template.id).catch(() => undefined)
    else setStep(1)
  }

  // The outcome sums up a step in a few words, such as the template's name or the number of
  // clauses.
  const steps = [
    { title: '选择类型', outcome: template?.name },
    { title: '填写信息', outcome: '已填写' },
    { title: '选择条款', outcome: ticked.length > 0 ? `${ticked.length} 条` : '不附加' },
    { title: '预览生成' },
  ]
  // Both conditions are needed: the contract stays in state when the user goes back a step, and
  // then the draft with its live values must show again.
  const isDone = step === lastStep && contract !== undefined
  return (
    <WizardRoom dialogTitle={dialogTitle} onClose={() => leave(onClose)}>
      <WizardFrame
        steps={
          <Steps steps={steps} current={step} onGoBack={setStep}>
            {step === 0 && <TemplateChoice list={templates} chosen={templateId} onChoose={choose} />}
            {step === 1 && template && (
              <VariableFields
                template={template}
                values={values}
                errors={errors}
                onChange={(name, value) => setTyped((before) => ({ ...before, [name]: value }))}
                onFocus={setCurrent}
              />
            )}
            {step === 2 && <ClauseChoice list={clauses} ticked={ticked} onChange={setTicked} />}
            {isDone && <Result warnings={contract.warnings} />}
          </Steps>
        }
        buttons={
          <WizardButtons
            back={step === 0 ? '关闭' : '上一步'}
            next={['下一步', '下一步', '生成合同', '完成'][step] ?? ''}
            isBusy={isBusy}
            isReady={template !== undefined}
            onBack={() => (step === 0 ? leave(onClose) : setStep(step - 1))}
            onNext={goOn}
          />
        }
        title={template?.name ?? '合同预览'}
        note={template && !isDone && gaps > 0 && `还有 ${gaps} 项未填`}
        actions={isDone && <PaperActions contract={contract} />}
      >
        {template ? (
          <Paper
            label={template.name}
            current={step === 2 ? added.at(-1)?.name : current}
            lines={isDone ? linesOfPaper(contract.content) : contractLines(template, values, added)}
          />
        ) : (
          <p className="py-16 text-center text-muted-foreground text-sm">请先选择模板</p>
        )}
      </WizardFrame>
      {question}
    </WizardRoom>
  )
}

/**
 * Shows the server's warnings if there are any; the disclaimer appears in either case.
 */
const Result = ({ warnings }: { warnings: readonly string[] }) => (
  <div className="grid gap-2.5">
    {warnings.length > 0 && (
      <ul aria-label="提醒" className="grid gap-1 rounded-alert border border-warning/40 bg-warning/10 p-2.5 text-sm">
        {warnings.map((warning) => (
          <li key={warning}>{warning}</li>
        ))}
      </ul>
    )}
    <p className="text-muted-foreground text-xs">{TEMPLATE_DISCLAIMER}建议在签署前咨询执业律师。</p>
  </div>
)

/**
 * The PDF is made from the content as it came, while copying first turns it into plain text, so
 * that no markup ends up in the clipboard.
 */
function PaperActions({ contract: { content, template_name } }: { contract: GeneratedContract }) {
  const today = useToday()
  // The file is named after the template and the day, with 'contract' standing in for an empty
  // template name.
  const saving = useWork(() => saveTextPdf(`${template_name || 'contract'}-${today}`, content), {
    action: '下载 PDF',
    done: 'PDF 已下载',
  })
  return (
    <>
      <Button
        type="button"
        variant="outline"
        size="sm"
        onClick={() => void copyText(plainText(content), '已复制到剪贴板')}
      >
        <CopyIcon aria-hidden />
        复制文本
      </Button>
      <Button type="button" variant="outline" size="sm" disabled={saving.isPending} onClick={() => saving.mutate()}>
        <DownloadSimpleIcon aria-hidden />
        下载 PDF
      </Button>
    </>
  )
}

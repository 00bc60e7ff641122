/*
 * Shows one return in a dialog, where a draft can be corrected, saved and confirmed. Typed amounts
 * gather in entries, while the saved return stays with the parent: what saving, confirming or
 * generating yields goes to onForm, and the dialog draws whatever comes back as form. Confirming
 * saves typed amounts first and stops if that fails. Above the figures stand notes on what the
 * return leaves out, the invoice questions of a VAT draft, and the way to earlier returns that are
 * not confirmed yet.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { savedByOthers } from '#client/shell/saved-by-others.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Button } from '#client/ui/button.tsx'
import { isComposing } from '#client/ui/composing.ts'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { formatAmount, toCents } from '#domain/money.ts'
import { type KeptPeriod, type TaxFilingForm, taxFilingFormsApi } from '#domain/tax/returns/api.ts'
import { lineOf } from '#domain/tax/returns/forms.ts'
import { returnKinds, TaxFilingFormTypeLabels } from '#domain/tax/returns/kinds.ts'
import { isOpenIn } from '#domain/tax/returns/lines.ts'
import { daysOf, returnPeriodName } from '#domain/tax/returns/periods.ts'
import { CalculationBasisNote } from '../calculation-basis-note.tsx'
import { readableAmounts } from '../readable-amounts.ts'
import { ReturnFormView } from './form-view.tsx'
import { ReturnDealsNote } from './return-deals.tsx'
import { TaxFilingFormStatusBadge } from './status-badge.tsx'
import { useConfirmTaxFilingForm, useGenerateTaxFilingForm, useUpdateTaxFilingForm } from './tax-filing-forms.ts'
import { WorkbookButton } from './workbook-button.tsx'

interface TaxFilingFormDialogProps {
  /**
   * Read straight from the props and not copied into state, so a newer version from the parent
   * shows at once, beneath whatever is being typed.
   */
  form: TaxFilingForm
  /** It has been saved or confirmed. */
  onForm: (form: TaxFilingForm) => void
  onClose: () => void
}

/** A return as the authority's form has it. In a draft, people put right what they know better than the books. */
export function TaxFilingFormDialog({ form, onForm, onClose }: TaxFilingFormDialogProps) {
  const { may } = usePermissions()
  // Text by line, just for the lines that were touched. It is emptied when a save succeeds and
  // kept when one fails.
  const [entries, setEntries] = useState<Readonly<Record<string, string>>>({})
  // The figures as they stood when typing began. Compared with the present ones, they tell what
  // others saved meanwhile: begun at 100.00 and now at 60.00, a line that is being typed in gets a
  // hint with 60.00.
  const [begunWith, setBegunWith] = useState(form.form_data)
  // Counts touched lines, not differing values, so typing the old figure again still leaves
  // something to save.
  const isChanged = Object.keys(entries).length > 0
  // Closing the dialog and opening an earlier return both go through leave, so that neither passes
  // over unsaved entries.
  const { leave, question } = useLeaveQuestion(isChanged)
  // The entries go first, since they cover the saved figures in the inputs and would hide what the
  // service made of them.
  const saving = useUpdateTaxFilingForm((saved) => {
    setEntries({})
    onForm(saved)
  })
  const confirming = useConfirmTaxFilingForm(form, onForm)
  const opening = useGenerateTaxFilingForm(onForm)
  // Generating is also the way to open an earlier return: the answer goes to onForm and takes the
  // place of the present one. The body has three of the period's fields, without period_type.
  const open = ({ form_type, fiscal_year, period_number }: KeptPeriod) =>
    opening.mutate({ body: { form_type, fiscal_year, period_number } })
  // Keeps the dialog from closing and disables the footer. Opening an earlier return is not part
  // of it and blocks only the buttons of Unconfirmed.
  const isBusy = saving.isPending || confirming.isPending
  const isDraft = form.status === 'draft'
  const lines = useRef<HTMLDivElement>(null)
  // The save button while something is typed, otherwise the confirm button. Enter in the last
  // field leads here too.
  const firstAction = useRef<HTMLButtonElement>(null)

  // Whether the run before was busy. The focus thus moves only when work has just ended, also when
  // it failed, and not when the dialog opens.
  const hasSaved = useRef(false)
  useEffect(() => {
    // The button that saved is gone, and confirming comes next.
    if (hasSaved.current && !isBusy) firstAction.current?.focus()
    // Has to follow the check above, which needs the value from the run before.
    hasSaved.current = isBusy
  }, [isBusy])

  // Sends just the touched lines, along with the figures that were on screen as seen. The result
  // is undefined both when the amounts can't be read, in which case nothing is sent, and when the
  // service refuses. The caught error lets confirm test for a result instead of handling a
  // rejection.
  async function save(): Promise<TaxFilingForm | undefined> {
    const form_data = readableAmounts(entries)
    return (
      form_data &&
      saving.mutateAsync({ params: { id: form.id }, body: { form_data, seen: form.form_data } }).catch(() => undefined)
    )
  }
  // Goes on with the form that save returned, because the form of this render still has the
  // figures from before.
  async function confirm() {
    const seen = isChanged ? await save() : form
    if (seen) confirming.confirm(seen)
  }
  function change(line: string, text: string) {
    // Taken at the first entry only. Taking it again with later ones would swallow what others
    // saved in between, and their hint would disappear.
    if (!isChanged) setBegunWith(form.form_data)
    setEntries({ ...entries, [line]: text })
  }
  // Leaves Enter alone where it has another use: on buttons and selects, and while an input method
  // is composing, when it accepts the characters.
  function moveOnWithEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter' || isComposing(event) || !(event.target instanceof HTMLInputElement)) return
    event.preventDefault()
    // Looked up at each press, since the data decides which lines are open. From the last of three
    // inputs, index 3 finds nothing and the focus goes to the first action.
    const fields = [...(lines.current?.querySelectorAll('input') ?? [])]
    const next = fields[fields.indexOf(event.target) + 1] ?? firstAction.current
    next?.focus()
  }

  // Kinds without a form to draw on screen get the download of the workbook instead.
  const { form: official } = returnKinds[form.form_type]
  return (
    <Dialog open onOpenChange={() => isBusy || leave(onClose)}>
      <DialogContent className="max-w-2xl">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2 max-sm:justify-center">
            <FileTextIcon aria-hidden weight="duotone" className="size-icon shrink-0 text-primary" />
            {TaxFilingFormTypeLabels[form.form_type]}
          </DialogTitle>
          <DialogDescription className="flex items-center gap-2 max-sm:justify-center">
            {returnPeriodName(form)}
            <TaxFilingFormStatusBadge status={form.status} />
          </DialogDescription>
        </DialogHeader>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: only moves the focus from field to field */}
        <div ref={lines} onKeyDown={moveOnWithEnter} className="grid min-w-0 gap-3">
          <Notes form={form} />
          {isDraft && form.form_type.startsWith('vat_') && (
            <ReturnDealsNote form={form} look={noteLook} onForm={onForm} />
          )}
          <Unconfirmed
            form={form}
            isBusy={isBusy || opening.isPending}
            onOpen={(period) => leave(() => open(period))}
          />
          {official ? (
            <>
              <ReturnFormView
                form={official}
                data={form.form_data}
                entries={entries}
                bookFigures={form.book_figures}
                isEditable={isDraft && may(taxFilingFormsApi.save)}
                theirs={savedByOthers(begunWith, entries, form.form_data)}
                onChange={change}
              />
              {!isDraft && (
                <p className="text-muted-foreground text-xs">点击金额即可复制，粘贴到电子税务局的对应行次。</p>
              )}
            </>
          ) : (
            <AnnualWorkbook year={form.fiscal_year} />
          )}
          {form.status === 'confirmed' && (
            <p className="text-muted-foreground text-xs">在电子税务局申报后，请到“日历待办”点击该期的“标记已申报”。</p>
          )}
          <CalculationBasisNote context={null} rule={form.rule} />
        </div>
        {isDraft && (
          <DialogFooter className="sm:items-center">
            {isChanged && <p className="text-muted-foreground text-xs sm:mr-auto">合计和税额在保存后更新</p>}
            {isChanged && (
              <Button ref={firstAction} type="button" variant="outline" disabled={isBusy} onClick={() => void save()}>
                {saving.isPending && <LoadingIndicator label="正在保存" />}
                保存修改
              </Button>
            )}
            {may(taxFilingFormsApi.confirm) && (
              <Button
                ref={isChanged ? undefined : firstAction}
                type="button"
                disabled={isBusy}
                onClick={() => void confirm()}
              >
                {confirming.isPending ? <LoadingIndicator label="正在确认" /> : <CheckCircleIcon aria-hidden />}
                确认申报表
              </Button>
            )}
          </DialogFooter>
        )}
        {question}
      </DialogContent>
    </Dialog>
  )
}

/** Too many sheets for a dialog. */
const AnnualWorkbook = ({ year }: { year: number }) => (
  <div className="grid justify-items-start gap-3 text-sm">
    <p>
      企业所得税年度纳税申报表按税局官方模板生成，包含封面、填报表单、A000000、A100000、A105000、A105050、A106000 等 16
      张表。
    </p>
    <WorkbookButton year={year}>下载税局官方模板</WorkbookButton>
  </div>
)

/** What somebody should say or check of what was paid before the books were taken over; nothing once they have. */
function noteOfOldPayments(filing: TaxFilingForm): string | undefined {
  const { status, form_data, book_figures } = filing
  const { form, restsOn } = returnKinds[filing.form_type]
  // Finds the line that is for input after a takeover, provided that it is open for this data;
  // kinds without such a line get no note.
  const line = form?.lines.find((one) => one.isInput === 'after takeover' && isOpenIn(one, form_data))
  // A line among the book figures has been corrected by somebody, so there is nothing left to ask.
  if (status !== 'draft' || !line || line.field in book_figures) return undefined
  const begin = `账簿从 ${form_data.taken_over} 开始。`
  if (toCents(lineOf(form_data, line.field)) === 0n)
    return `${begin}此前已在原账簿预缴的所得税，请填入“${restsOn?.figure}”。`
  // A figure that is there needs checking only in the period in which the books begin. With books
  // from 2026-11-01, a quarter that starts on 2026-10-01 gets the note and one that starts on
  // 2027-01-01 does not. Dates compare as text, and a missing one becomes an empty text, which no
  // start comes before.
  const isFirst = daysOf(filing).start <= (form_data.taken_over ?? '')
  return isFirst ? `${begin}“${restsOn?.figure}”取自原账簿所得税费用的本年累计，请按已申报的预缴税额核对。` : undefined
}

/** What the figures don't say by themselves. */
function Notes({ form }: { form: TaxFilingForm }) {
  const { form_data: data, status, outdates } = form
  // On its last day a period is not over yet: one that ends on 2026-12-31 counts as over from
  // 2027-01-01.
  const isOver = daysOf(form).end < useToday()
  const [sales, tax] = ['other_rate_sales', 'other_rate_tax'].map((line) => lineOf(data, line))
  // Conditions that don't hold leave false, null or undefined in the list, which the filter takes
  // out. The rest show in this order, each with its text as the key, so no two may read the same.
  const notes = [
    status === 'draft' && !isOver && '所属期尚未结束，期末记账完成后请重新生成。',
    data.books_begin &&
      `账簿从 ${data.books_begin} 开始，${returnKinds[form.form_type].filing === 'vat' ? '此前只计入了台账中的发票' : '此前的金额未计入本表'}。请按原账簿补充后再确认。`,
    noteOfOldPayments(form),
    outdates &&
      `${returnPeriodName(outdates)}的${TaxFilingFormTypeLabels[outdates.form_type]}在此之前已确认，与本表不再衔接。请重新生成该期申报表，核对后确认并更正申报。`,
    status !== 'draft' &&
      toCents(lineOf(data, 'adjusted_income')) < 0n &&
      `本年度纳税调整后亏损 ${formatAmount(lineOf(data, 'adjusted_income').replace('-', ''))}。请按实际申报的金额登记到“所得税优化”，以后年度的申报表会自动弥补。`,
    sales &&
      tax &&
      toCents(sales) !== 0n &&
      `另有 ${formatAmount(sales)} 销售额按其他征收率开票，税额 ${formatAmount(tax)}，未计入本表，请在电子税务局的对应行次填写。`,
  ].filter((note) => typeof note === 'string')
  return notes.map((note) => (
    <p key={note} className={noteLook}>
      {note}
    </p>
  ))
}

/**
 * Shared by the notes, the list of unconfirmed returns and, passed down as look, the invoice
 * questions.
 */
const noteLook = 'rounded-card bg-warning/10 px-3 py-2 text-sm'

interface UnconfirmedProps {
  form: TaxFilingForm
  /**
   * Also true while an earlier return is being opened, so a second click can't ask for another.
   */
  isBusy: boolean
  onOpen: (period: KeptPeriod) => void
}

/** Earlier returns that should come first, since this one carries on what they say. */
function Unconfirmed({ form: { form_type, unconfirmed }, isBusy, onOpen }: UnconfirmedProps) {
  // Stands before the early return, as React needs the same hooks to run on every render.
  const { may } = usePermissions()
  if (unconfirmed.length === 0) return null
  // The warning is for everybody, but the buttons need the permission to generate, because that is
  // the call they make.
  return (
    <div className={noteLook}>
      <p>
        “{returnKinds[form_type].restsOn?.figure}”承接以前期间的申报表，其中{' '}
        {unconfirmed.map(returnPeriodName).join('、')}
        尚未确认，金额可能不准。请先确认，再重新生成本表。
      </p>
      {may(taxFilingFormsApi.generate) && (
        <p className="mt-1 flex flex-wrap gap-2">
          {unconfirmed.map((period) => (
            <Button
              key={returnPeriodName(period)}
              type="button"
              variant="outline"
              size="sm"
              disabled={isBusy}
              onClick={() => onOpen(period)}
            >
              打开{returnPeriodName(period)}申报表
            </Button>
          ))}
        </p>
      )}
    </div>
  )
}

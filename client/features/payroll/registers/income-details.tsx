import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Fact, FactLine } from '#client/ui/fact.tsx'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { monthOf } from '#domain/dates.ts'
import { shownNumber } from '#domain/id-number.ts'
import type { IncomeEntry } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { IncomeStatusBadge } from '../income-status.tsx'
import { lineIn, payeeOf, textIn } from './texts.ts'

interface IncomeDetailsProps {
  register: IncomeRegister
  entry: IncomeEntry
  onClose: () => void
}

/** Everything that is known of an entry, also what a narrow list leaves out. */
export function IncomeDetails({ register, entry, onClose }: IncomeDetailsProps) {
  const { columns, names, texts } = register
  const { may } = usePermissions()
  const isAmount = ({ type }: (typeof columns)[number]) => type === 'amount' || type === 'rate'
  const isNumber = ({ name }: { name: string }) => name === 'id_card_no'
  const facts = columns.filter((column) => !isAmount(column) && !isNumber(column))
  const day = String(entry.period || entry[names.day] || '')
  return (
    <Sheet open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <SheetContent className="max-sm:w-full">
        <SheetHeader>
          <SheetTitle>{texts.entry}详情</SheetTitle>
          <SheetDescription>
            {[payeeOf(register, entry), day && monthOf(day)].filter(Boolean).join(' · ')}
          </SheetDescription>
        </SheetHeader>
        <dl className="grid grid-cols-2 gap-4">
          {facts.map((column) => (
            <Fact key={column.name} name={column.title}>
              {textIn(register, column, entry)}
            </Fact>
          ))}
          <Fact name="状态">
            <IncomeStatusBadge status={entry.status} />
          </Fact>
          {entry.id_card_no && (
            <Fact name="身份证号" isCode isWide>
              {shownNumber(String(entry.id_card_no))}
            </Fact>
          )}
        </dl>
        <section aria-label="税务计算明细" className="grid gap-1 rounded-card bg-muted p-3 text-sm">
          <h3 className="font-medium">税务计算明细</h3>
          <dl className="grid gap-1">
            {columns.filter(isAmount).map(({ title, name }, place, { length }) => {
              const isTotal = place === length - 1
              return (
                <FactLine key={name} name={title} isTotal={isTotal} className={isTotal ? 'font-semibold' : undefined}>
                  {lineIn(register, name, entry)}
                </FactLine>
              )
            })}
          </dl>
        </section>
        {entry.remark && <p className="break-words text-sm">备注：{entry.remark}</p>}
        {entry.posted_journal_entry_id && (
          <div className="grid gap-1 text-muted-foreground text-sm">
            <p>
              已生成记账凭证
              {may(journalEntriesApi.one) && (
                <Link
                  to={`/journal-entries?id=${entry.posted_journal_entry_id}`}
                  className="focus-ring ml-2 rounded-button text-primary underline-offset-4 hover:underline"
                >
                  查看凭证
                </Link>
              )}
            </p>
            <p>如需更正，请冲销该凭证并过账，记录随后恢复为草稿。</p>
          </div>
        )}
      </SheetContent>
    </Sheet>
  )
}

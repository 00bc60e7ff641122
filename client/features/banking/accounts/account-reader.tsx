import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useEffect, useId, useRef, useState } from 'react'
import { reportError, showSuccess } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { bankAccountTypeOptions } from '#domain/banking/accounts/account.ts'
import { bankAccountsApi } from '#domain/banking/accounts/api.ts'
import type { ParsedBankAccount } from '#domain/banking/accounts/parsed-account.ts'
import { labelIn } from '#domain/options.ts'

type FieldName = keyof ParsedBankAccount

const fields: readonly (readonly [name: FieldName, label: string])[] = [
  ['account_name', '账户名称'],
  ['bank_name', '银行名称'],
  ['account_number', '银行账号'],
  ['account_type', '账户类型'],
  ['account_holder', '账户持有人'],
]

interface AccountReaderProps {
  isEditing: boolean
  /** What the form holds now. */
  present: Partial<Record<FieldName, string | null | undefined>>
  onApply: (fields: Partial<Record<FieldName, string>>) => void
}

/** Reads an account out of pasted text; the person picks what the form takes over. */
export function AccountReader({ isEditing, present, onApply }: AccountReaderProps) {
  const [text, setText] = useState('')
  const { isReading, found, read, forget } = useReading()
  return (
    <section aria-label="AI 智能识别" className="col-span-full grid gap-2 rounded-card border border-dashed p-3">
      <h3 className="flex items-center gap-1.5 font-medium text-sm">
        <SparkleIcon aria-hidden className="size-icon text-primary" />
        AI 智能识别{isEditing && '并更新草稿'}
      </h3>
      <Textarea
        aria-label="账户资料"
        rows={3}
        maxLength={20_000}
        placeholder="粘贴银行卡面信息、开户许可证文字或任意包含账户信息的文本，AI 自动识别填充..."
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <Button
        type="button"
        variant="outline"
        className="justify-self-start"
        disabled={isReading || text.trim() === ''}
        onClick={() => void read(text)}
      >
        {isReading && <LoadingIndicator label="识别中" />}
        {isReading ? '识别中...' : '识别并预览'}
      </Button>
      {found && (
        <Proposal
          found={found}
          present={present}
          onApply={(chosen) => {
            onApply(chosen)
            forget()
            showSuccess('已应用到表单草稿，请检查后保存')
          }}
        />
      )}
    </section>
  )
}

type Outcome = { found: ParsedBankAccount } | { error: unknown }

/** What comes after the dialog was closed tells nobody anything, and what comes behind another tab waits there. */
function useReading() {
  const [isReading, setReading] = useState(false)
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  const told = useRef<Outcome | null>(null)
  useEffect(() => {
    if (!outcome || told.current === outcome) return
    told.current = outcome
    if ('error' in outcome) reportError(outcome.error, { action: '识别账户资料' })
    else showSuccess('AI 识别完成，请确认后应用')
  }, [outcome])
  return {
    isReading,
    found: outcome && 'found' in outcome ? outcome.found : null,
    forget: () => setOutcome(null),
    read: async (text: string) => {
      setReading(true)
      setOutcome(null)
      setOutcome(
        await call(bankAccountsApi.parse, { body: { text } }).then(
          (found) => ({ found }),
          (error: unknown) => ({ error }),
        ),
      )
      setReading(false)
    },
  }
}

interface ProposalProps extends Pick<AccountReaderProps, 'present' | 'onApply'> {
  found: ParsedBankAccount
}

function Proposal({ found, present, onApply }: ProposalProps) {
  const id = useId()
  const { currentWorkspace } = useWorkspace()
  const [dropped, setDropped] = useState<ReadonlySet<FieldName>>(new Set())
  const typeLabel = labelIn(bankAccountTypeOptions(currentWorkspace?.jurisdiction_profile.jurisdiction), '')
  const rows = fields.flatMap(([name, label]) => {
    const value = found[name]
    return value === null ? [] : [{ name, label, value }]
  })
  const chosen = rows.filter(({ name }) => !dropped.has(name))
  const show = (name: FieldName, value: string) => (name === 'account_type' ? typeLabel(value) : value)
  const toggle = (name: FieldName) => {
    const next = new Set(dropped)
    if (!next.delete(name)) next.add(name)
    setDropped(next)
  }
  return (
    <section aria-label="识别结果" className="grid gap-2 rounded-card border bg-muted/30 p-3 text-sm">
      <p className="font-medium">识别结果，请确认后应用</p>
      <p className="text-muted-foreground text-xs">
        来源：本次粘贴资料的 AI 建议。取消勾选可保留当前值；币种与科目需人工确认。
      </p>
      {rows.map(({ name, label, value }) => (
        <label key={name} htmlFor={`${id}${name}`} className="flex items-start gap-2.5">
          <Checkbox
            id={`${id}${name}`}
            aria-label={`采用${label}`}
            className="mt-0.5"
            checked={!dropped.has(name)}
            onCheckedChange={() => toggle(name)}
          />
          <span className="min-w-0">
            <span className="break-words">
              {label}：{show(name, value)}
            </span>
            <span className="block break-words text-muted-foreground text-xs">
              当前值：{show(name, present[name] ?? '') || '未填写'}
            </span>
          </span>
        </label>
      ))}
      {rows.length === 0 && <p>没有识别出账户信息，请补充资料后重试，或直接填写下方表单。</p>}
      <Button
        type="button"
        className="justify-self-start"
        disabled={chosen.length === 0}
        onClick={() => onApply(Object.fromEntries(chosen.map(({ name, value }) => [name, value])))}
      >
        应用到表单草稿
      </Button>
    </section>
  )
}

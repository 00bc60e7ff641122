/*
 * Edits the number of days for which conversations are kept, and asks before a shorter period
 * would delete any. Leaving the field or pressing Enter runs settle, which checks the number,
 * counts what would expire and then either saves or opens the dialog. The dialog saves through the
 * same save function.
 */
import { useId, useRef, useState } from 'react'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { FieldError } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { SettingRow } from '#client/ui/setting-row.tsx'
import { agentPreferencesApi } from '#domain/agent/api.ts'
import { useUpdateAgentPreferences } from '../preferences.ts'

/**
 * Both ends are allowed: 30 and 3650 pass, 29 and 3651 do not.
 */
const [least, most] = [30, 3650]

interface RetentionDaysProps {
  days: number
  isReadOnly: boolean
}

/** Saved on Enter or on leaving the field: conversations are deleted by it, so no half-typed number may count. */
export function RetentionDays({ days, isReadOnly }: RetentionDaysProps) {
  const id = useId()
  // Undefined means untouched, and the field then shows the saved days. An empty string is
  // something typed and is refused on settling.
  const [typed, setTyped] = useState<string>()
  const [error, setError] = useState('')
  const [shorter, setShorter] = useState<{ days: number; count: number }>()
  // A ref, because it changes at once: a blur that follows Enter before the next render would
  // still see the old state and start a second request.
  const isLeaving = useRef(false)
  const saving = useUpdateAgentPreferences()
  const counting = useWork(
    (history_retention_days: number) => call(agentPreferencesApi.countExpiring, { query: { history_retention_days } }),
    { action: '查询将删除的会话' },
  )

  const restore = () => {
    setTyped(undefined)
    setError('')
  }
  const save = async (wanted: number) => {
    await saving.mutateAsync({ body: { history_retention_days: wanted } })
    restore()
  }

  async function settle(): Promise<void> {
    if (typed === undefined || shorter || isLeaving.current) return
    const wanted = Number(typed)
    // The pattern is needed beside the range, since Number also accepts "1e3" as 1000 and "90.5"
    // as 90.5.
    if (!/^\d+$/.test(typed.trim()) || wanted < least || wanted > most) {
      return setError(`请填写 ${least} 至 ${most} 的整数`)
    }
    // Compared as numbers, so "0365" with 365 saved only resets the field.
    if (wanted === days) return restore()
    setError('')
    isLeaving.current = true
    try {
      // Only a shorter period can expire more. From 365 days, 90 asks for the count, while 400
      // takes 0 and is saved directly.
      const count = wanted < days ? (await counting.mutateAsync(wanted)).count : 0
      if (count > 0) setShorter({ days: wanted, count })
      else await save(wanted)
    } catch {
      // They have been told; the typed number stays for another try.
    } finally {
      isLeaving.current = false
    }
  }

  return (
    <SettingRow
      name="历史保留天数"
      hint={
        <>
          {least} 至 {most} 天；固定的会话一直保留。
          {error && <FieldError id={`${id}error`}>{error}</FieldError>}
        </>
      }
      htmlFor={id}
    >
      <Input
        id={id}
        inputMode="numeric"
        className="w-28 shrink-0 text-right"
        value={typed ?? String(days)}
        disabled={isReadOnly}
        readOnly={saving.isPending || counting.isPending}
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? `${id}error` : undefined}
        onChange={({ target }) => setTyped(target.value)}
        onBlur={() => void settle()}
        onKeyDown={({ key }) => {
          if (key === 'Enter') void settle()
          // Clearing the typed text makes the later blur return early, so nothing is saved.
          if (key === 'Escape') restore()
        }}
      />
      {shorter && (
        <ConfirmDialog
          title={`只保留 ${shorter.days} 天的会话？`}
          action="保存并删除"
          onConfirm={() => save(shorter.days)}
          onClose={() => {
            setShorter(undefined)
            restore()
          }}
        >
          {shorter.count} 个会话已超过 {shorter.days} 天没有使用，将在下一次清理时永久删除。固定的会话不受影响。
        </ConfirmDialog>
      )}
    </SettingRow>
  )
}

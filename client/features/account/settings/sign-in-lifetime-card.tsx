/*
 * Lets people choose how many days a sign-in lasts, or follow the global default. The setting is
 * read once when the card appears; each choice is sent at once, and the reply replaces everything
 * shown. While a save runs, the select shows the choice being sent and is disabled.
 */
import { useEffect, useState } from 'react'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import { Field } from '#client/ui/field.tsx'
import { LoadingIndicator, LoadingLine } from '#client/ui/loading-indicator.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { signInLifetimeApi, type TokenLifetime } from '#domain/account/api.ts'
import { DEFAULT_TOKEN_LIFETIME, TokenLifetimeDays, tokenLifetimeLabel } from '#domain/account/sign-in-lifetime.ts'
import { ownWords } from '#domain/failures.ts'
import { SettingsCard } from './settings-card.tsx'

/**
 * Stands for "no override" in the select, whose values are strings, while the data says it with
 * null.
 */
const inherit = 'inherit'
/**
 * A null override becomes "inherit", and 30 becomes "30".
 */
const choiceOf = ({ override }: TokenLifetime): string => (override === null ? inherit : String(override))

const complain = (error: unknown, fallback: string) => toast(ownWords(error, fallback), { variant: 'error' })

export function SignInLifetimeCard() {
  // Stays undefined when the first read fails; the card then shows nothing beyond the error
  // message.
  const [data, setData] = useState<TokenLifetime>()
  const [isLoading, setLoading] = useState(true)
  // Holds the choice itself, not a mere flag, so that the select can show it before the reply
  // arrives.
  const [saving, setSaving] = useState<string>()

  useEffect(() => {
    const controller = new AbortController()
    const { signal } = controller
    // After an abort neither the message nor the end of loading may follow: the card is gone, or,
    // under React's strict mode, a second read is under way and still needs the loading state.
    call(signInLifetimeApi.read, { signal })
      .then(setData, (error) => signal.aborted || complain(error, '加载失败'))
      .finally(() => signal.aborted || setLoading(false))
    return () => controller.abort()
  }, [])

  // Both calls answer with the full setting, so the effective days come from the service and
  // aren't worked out here. On failure data stays as it was, and once saving is cleared the select
  // falls back to the former choice.
  const choose = async (choice: string) => {
    setSaving(choice)
    try {
      if (choice === inherit) {
        setData(await call(signInLifetimeApi.inherit))
        toast('已恢复使用全局默认', { variant: 'success' })
      } else {
        // The select gives "30" as text; the request takes the number 30.
        setData(await call(signInLifetimeApi.choose, { body: { days: Number(choice) } }))
        toast(`登录有效期已设置为 ${choice} 天，下次登录生效`, { variant: 'success' })
      }
    } catch (error) {
      complain(error, '保存失败')
    } finally {
      // Needed after a failure too, or the select would stay disabled on a choice that wasn't
      // saved.
      setSaving(undefined)
    }
  }

  if (isLoading) {
    return (
      <SettingsCard title="登录有效期" description="配置刷新令牌（refresh token）的有效时间">
        <LoadingIndicator />
      </SettingsCard>
    )
  }
  // Loading has ended without data, so the read failed and its error has been told already.
  if (!data) return null
  const { override, effective, globalDefault, range } = data
  // Null has a different meaning in each row: no override means the global default is followed,
  // and no global default means DEFAULT_TOKEN_LIFETIME is named instead.
  const summary = [
    ['个人覆盖', override === null ? '未设置（继承全局）' : `${override} 天`],
    ['实际生效', `${effective} 天`],
    ['全局默认', globalDefault === null ? `未配置（${DEFAULT_TOKEN_LIFETIME} 天）` : `${globalDefault} 天`],
    ['允许范围', `${range.min}–${range.max} 天`],
  ]
  return (
    <SettingsCard title="登录有效期" description="控制刷新令牌的有效时间。访问令牌固定 15 分钟。">
      <Field label="我的设置" htmlFor="sign-in-lifetime" className="max-w-sm">
        <Select value={saving ?? choiceOf(data)} onValueChange={choose} disabled={saving !== undefined}>
          <SelectTrigger id="sign-in-lifetime">
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            <SelectItem value={inherit}>使用全局默认</SelectItem>
            {TokenLifetimeDays.map((days) => (
              <SelectItem key={days} value={days}>
                {tokenLifetimeLabel(days)}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </Field>
      <p className="text-muted-foreground text-sm">
        选择「使用全局默认」将清除你的个人设置，跟随超级管理员设定的全局默认。
      </p>
      <dl className="grid gap-1.5 rounded-card bg-muted/50 p-3 text-sm">
        {summary.map(([name, value]) => (
          <div key={name} className="flex justify-between gap-4">
            <dt className="text-muted-foreground">{name}</dt>
            <dd className="tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
      {override === null && (
        <p className="text-muted-foreground text-sm">
          {globalDefault === null
            ? `当前全局默认未配置，使用系统内置 ${DEFAULT_TOKEN_LIFETIME} 天`
            : `当前全局默认 ${globalDefault} 天（由超级管理员设置）`}
        </p>
      )}
      {saving !== undefined && <LoadingLine label="保存中…" />}
      {override !== null && saving === undefined && (
        <Button variant="ghost" size="sm" className="justify-self-start" onClick={() => void choose(inherit)}>
          恢复使用全局默认
        </Button>
      )}
    </SettingsCard>
  )
}

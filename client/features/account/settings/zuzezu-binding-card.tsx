import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { showWarning } from '#client/core/errors/report.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { isZuZezuOAuthAvailable } from '../zuzezu-oauth.ts'
import { SettingsCard, SettingsRow } from './settings-card.tsx'

/** A binding begins on the platform's side; here one sees whether there is one. */
export function ZuZezuBindingCard() {
  const { user } = useAuth()
  if (!isZuZezuOAuthAvailable()) return null
  const isBound = Boolean(user?.zuzezu_user_id)
  return (
    <SettingsCard title="登录方式" description="绑定后可使用 ZuZezu 一键登录此账户">
      <SettingsRow title="ZuZezu" hint={isBound ? '已绑定 ZuZezu 账号' : '尚未绑定 ZuZezu 账号'}>
        {isBound ? (
          <ToneBadge>已绑定</ToneBadge>
        ) : (
          <Button variant="outline" size="sm" disabled onClick={() => showWarning('ZuZezu 登录未配置')}>
            绑定 ZuZezu
          </Button>
        )}
      </SettingsRow>
    </SettingsCard>
  )
}

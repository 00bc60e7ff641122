/*
 * Lets an operator change the system settings one at a time, each with its own request. The page
 * component loads the list, holds the one mutation and hands both to the cards, which pick their
 * entries by key and fall back to defaults. Switches save as soon as they are turned, while the
 * lifetime and the upload size are kept as local drafts until their button is pressed. While one
 * save runs, every saving control waits, and without the permission they are all disabled.
 */
import { type ReactNode, useId, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Badge, ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { DEFAULT_TOKEN_LIFETIME, TokenLifetimeDays } from '#domain/account/sign-in-lifetime.ts'
import {
  type SystemSettingEntry,
  settingValue,
  systemSettingsApi,
  type WritableSetting,
} from '#domain/admin/platform/settings.ts'
import { LARGEST_FILE, MEGABYTE, UPLOAD_LIMIT_RANGE } from '#domain/files.ts'
import { formatCount } from '#domain/money.ts'
import { StateBanners } from './state-banners.tsx'
import { useSystemSettingsQuery, useUpdateSystemSetting } from './use-settings.ts'

interface SettingProps {
  name: string
  badge?: ReactNode
  hint: ReactNode
  /**
   * Gets the ids that tie the control to its label and hint; the control must spread them, or
   * screen readers lose both.
   */
  children: (ids: { id: string; 'aria-describedby': string }) => ReactNode
}

/** A setting in one line: what it does at the left, what it is at the right. */
function Setting({ name, badge, hint, children }: SettingProps) {
  // Unique for each instance, so several settings on one page do not share a label or hint.
  const id = useId()
  return (
    <div className="flex min-h-15 items-center gap-6 border-b px-table-cell-x py-2.5 last:border-b-0 max-md:not-has-[[role=switch]]:flex-wrap max-md:gap-y-2">
      <div className="min-w-0 flex-1 max-md:basis-full">
        <p className="flex items-center gap-2 text-sm">
          <label htmlFor={id} className="font-medium">
            {name}
          </label>
          {badge}
        </p>
        <p id={`${id}-hint`} className="text-muted-foreground text-xs">
          {hint}
        </p>
      </div>
      <div className="flex items-center gap-2">{children({ id, 'aria-describedby': `${id}-hint` })}</div>
    </div>
  )
}

interface SettingCardProps {
  settings: SystemSettingEntry[]
  save: (key: WritableSetting, value: boolean | number) => void
  /**
   * Comes from the one mutation of the page, so it is true in each card, whichever setting is
   * being saved.
   */
  isSaving: boolean
  isReadOnly: boolean
}

const Save = ({ isSaving, isReady, onClick }: { isSaving: boolean; isReady: boolean; onClick: () => void }) => (
  <Button type="button" size="sm" disabled={isSaving || !isReady} onClick={onClick}>
    {isSaving && <LoadingIndicator label="正在保存" />}
    保存
  </Button>
)

/**
 * The values are strings because the draft in the card is one; it becomes a number again only on
 * saving.
 */
const TokenLifetimeOptions = TokenLifetimeDays.map((days) => ({ value: String(days), label: `${days} 天` }))

/**
 * Fixed wording, not computed from the constants: a change to the built-in default has to be made
 * here as well.
 */
const policy = [
  ['生效优先级', '个人覆盖 → 全局默认 → 30 天（内置）'],
  ['访问令牌', '固定 15 分钟'],
  ['刷新令牌', '由本设置控制'],
] as const

function TokenLifetimeCard({ settings, save, isSaving, isReadOnly }: SettingCardProps) {
  // Whatever does not convert to a number other than 0 falls back to the default: null becomes 0,
  // a word becomes NaN, and both give way. A stored "7" is taken as 7.
  const stored =
    Number(settingValue<unknown>(settings, 'token_expires_days', DEFAULT_TOKEN_LIFETIME)) || DEFAULT_TOKEN_LIFETIME
  // The stored value only sets the draft on the first render. After a save and a new read the two
  // are equal again, which disables the button and clears the unsaved mark.
  const [days, setDays] = useState(String(stored))
  useUnsavedChanges(days !== String(stored))
  return (
    <Card>
      <CardBar title="登录有效期" note="设置刷新令牌的全局默认有效天数。未设置个人覆盖的用户将使用此值。" />
      <Setting
        name="全局默认有效天数"
        hint={
          <>
            当前设置：{stored} 天。取值范围 1–365 天。 新值对<strong>所有未设置个人覆盖</strong>
            的用户立即生效，下次登录时使用新值。
          </>
        }
      >
        {(ids) => (
          <>
            <Choice
              {...ids}
              className="w-32"
              disabled={isReadOnly}
              value={days}
              options={TokenLifetimeOptions}
              onChange={setDays}
            />
            <Save
              isSaving={isSaving}
              isReady={!isReadOnly && days !== String(stored)}
              onClick={() => save('token_expires_days', Number(days))}
            />
          </>
        )}
      </Setting>
      <dl className="grid gap-x-6 gap-y-1 bg-muted/40 px-table-cell-x py-2.5 text-xs sm:grid-cols-3">
        {policy.map(([name, rule]) => (
          <div key={name}>
            <dt className="text-muted-foreground">{name}</dt>
            <dd>{rule}</dd>
          </div>
        ))}
      </dl>
    </Card>
  )
}

/**
 * Derived once from the limit in bytes, so the input, the hint and the check for saving agree on
 * the maximum.
 */
const mostMegabytes = UPLOAD_LIMIT_RANGE.max / MEGABYTE

/**
 * Unlike the lifetime, saving needs only a size within the range, not a changed one. The product
 * is rounded since the limit is a whole number of bytes: 1.1 MB would be 1153433.6 and is sent as
 * 1153434.
 */
function UploadLimitsCard({ settings, save, isSaving, isReadOnly }: SettingCardProps) {
  const bytes = settingValue(settings, 'max_upload_size_bytes', LARGEST_FILE)
  // Rounded for display: 2621440 bytes are 2.5 MB and show as 3, which is why the hint gives the
  // exact bytes as well.
  const stored = Math.round(bytes / MEGABYTE)
  const types = settingValue<string[]>(settings, 'allowed_file_types', [])
  const [typed, setTyped] = useState(String(stored))
  // An empty field gives 0 and fails the lower bound; NaN fails both comparisons, so neither can
  // be saved.
  const size = Number(typed)
  // A draft counts as unsaved only if it differs from the first text and from the stored size.
  // With 2621440 stored, the untouched "3" and a typed "2.5" both count as unchanged, while "4"
  // does not.
  useUnsavedChanges(typed !== String(stored) && size * MEGABYTE !== bytes)
  return (
    <Card>
      <CardBar title="文件存储" note="控制用户上传文件的大小限制和允许的文件类型" />
      <Setting
        name="最大上传文件大小（MB）"
        hint={`当前设置：${stored} MB（${formatCount(bytes)} 字节）。取值范围 1–${mostMegabytes} MB。`}
      >
        {(ids) => (
          <>
            <Input
              {...ids}
              type="number"
              min={1}
              max={mostMegabytes}
              className="w-24 text-right tabular-nums"
              disabled={isReadOnly}
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
            />
            <span className="text-muted-foreground text-xs">MB</span>
            <Save
              isSaving={isSaving}
              isReady={!isReadOnly && size >= 1 && size <= mostMegabytes}
              onClick={() => save('max_upload_size_bytes', Math.round(size * MEGABYTE))}
            />
          </>
        )}
      </Setting>
      <Setting
        name="允许的文件类型"
        hint={
          <>
            如需修改允许的文件类型，请通过 API 直接更新 <code>allowed_file_types</code> 设置项。
          </>
        }
      >
        {(ids) => (
          <p {...ids} className="flex flex-wrap justify-end gap-1.5 text-sm">
            {types.length === 0
              ? '全部类型'
              : types.map((type) => (
                  <ToneBadge key={type} className="font-mono">
                    {type}
                  </ToneBadge>
                ))}
          </p>
        )}
      </Setting>
    </Card>
  )
}

/**
 * The switches keep no draft: their position is read from the settings, so it follows what the
 * server reports and not the click itself.
 */
function SystemSwitchesCard({ settings, save, isSaving, isReadOnly }: SettingCardProps) {
  // Only a real true counts, so a missing entry or a text such as "true" reads as off. The banners
  // use the same test, which keeps both in step.
  const isInMaintenance = settingValue<unknown>(settings, 'maintenance_mode', false) === true
  // The reverse of the line above: registration counts as open unless false is stored, so a
  // missing entry does not show it as closed.
  const isOpen = settingValue<unknown>(settings, 'registration_enabled', true) !== false
  return (
    <Card>
      <CardBar title="系统开关" note="控制系统的全局运行状态，修改立即生效" />
      <Setting
        name="维护模式"
        badge={isInMaintenance && <ToneBadge tone="destructive">维护中</ToneBadge>}
        hint="开启后非管理员的 API 请求将返回 503，用于系统维护期间阻止用户访问"
      >
        {(ids) => (
          <Switch
            {...ids}
            disabled={isSaving || isReadOnly}
            checked={isInMaintenance}
            onCheckedChange={(isOn) => save('maintenance_mode', isOn)}
          />
        )}
      </Setting>
      <Setting
        name="开放注册"
        badge={!isOpen && <ToneBadge tone="warning">注册已关闭</ToneBadge>}
        hint="关闭后新用户将无法注册账号，现有用户不受影响"
      >
        {(ids) => (
          <Switch
            {...ids}
            disabled={isSaving || isReadOnly}
            checked={isOpen}
            onCheckedChange={(isOn) => save('registration_enabled', isOn)}
          />
        )}
      </Setting>
    </Card>
  )
}

/**
 * Display only, so it needs no save function. Any provider other than "local" is described as
 * object storage and named in capitals: "s3" becomes "S3".
 */
function StorageBackendCard({ settings }: Pick<SettingCardProps, 'settings'>) {
  const provider = settingValue<string>(settings, 'storage_provider', 'local')
  const isLocal = provider === 'local'
  return (
    <Card>
      <CardBar title="存储后端" note="当前使用的文件存储引擎" />
      <div className="grid gap-1 px-table-cell-x py-2.5">
        <p className="flex flex-wrap items-center gap-2 text-sm">
          <Badge variant="outline">{isLocal ? '本地存储' : provider.toUpperCase()}</Badge>
          {isLocal ? '文件保存在服务器本地磁盘' : '文件保存在对象存储服务'}
        </p>
        <p className="text-muted-foreground text-xs">如需切换存储后端，请修改服务器配置并重启后端服务。</p>
      </div>
    </Card>
  )
}

export default function SystemSettingsPage() {
  const { may } = usePermissions()
  const { data: settings, error, refetch } = useSystemSettingsQuery()
  const saving = useUpdateSystemSetting()
  // The error takes the whole page only while there is nothing to show. If a later read fails, the
  // cards stay and typed drafts are not lost.
  if (!settings && error) {
    return (
      <PageContainer variant="narrow">
        <ErrorState title="加载系统设置失败，请刷新页面重试" onRetry={() => void refetch()} />
      </PageContainer>
    )
  }
  // The cards must not mount before the settings are here, since they take their first drafts from
  // them.
  if (!settings) return <LoadingIndicator size="large" tone="primary" className="h-full" />
  const card = {
    settings,
    isSaving: saving.isPending,
    isReadOnly: !may(systemSettingsApi.save),
    // Sends the new value together with the one this page last read, so the request also says what
    // the operator was looking at. Moving the lifetime from 30 to 90 sends value 90 and seen 30; a
    // key without an entry is sent as seen null.
    save: (key: WritableSetting, value: boolean | number) =>
      saving.mutate({ params: { key }, body: { value, seen: { value: settingValue(settings, key, null) } } }),
  }
  return (
    <PageContainer variant="narrow" className="grid grid-cols-1 gap-3">
      <StateBanners
        settings={settings}
        maintenance="维护模式已开启，普通用户当前无法访问系统 API"
        registration="注册功能已关闭，新用户无法创建账号"
      />
      <SystemSwitchesCard {...card} />
      <TokenLifetimeCard {...card} />
      <UploadLimitsCard {...card} />
      <StorageBackendCard settings={settings} />
    </PageContainer>
  )
}

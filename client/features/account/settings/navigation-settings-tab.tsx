import { ArrowDownIcon } from '@phosphor-icons/react/ArrowDown'
import { ArrowUpIcon } from '@phosphor-icons/react/ArrowUp'
import { EyeIcon } from '@phosphor-icons/react/Eye'
import { EyeSlashIcon } from '@phosphor-icons/react/EyeSlash'
import { useState } from 'react'
import { getDefaultLandingPage, setDefaultLandingPage } from '#client/core/preferences/index.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useUpdateWorkspace } from '#client/core/workspace-changes/update-workspace.ts'
import { canOpen } from '#client/shell/menus/menu.ts'
import { pageIcons } from '#client/shell/menus/page-icons.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { useNavCustomization } from '#client/shell/menus/use-nav-customization.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Field } from '#client/ui/field.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { moveGroup, moveItem, showItem } from '#domain/account/menu-order.ts'
import { resolveWorkspaceCapabilities } from '#domain/jurisdictions/index.ts'
import { filterNavGroups, type NavItem, SidebarNavCatalogue } from '#domain/navigation.ts'
import { applyNavCustomization, LandingPageChoices, type NavCustomization } from '#domain/preferences.ts'
import { SettingsCard, SettingsRow, SettingsStack } from './settings-card.tsx'

export const NavigationSettingsTab = () => (
  <SettingsStack>
    <LandingPageCard />
    <ModulesCard />
    <SidebarCard />
  </SettingsStack>
)

function LandingPageCard() {
  const [path, setPath] = useState(getDefaultLandingPage)
  const context = useNavContext()
  const choices = LandingPageChoices.filter((choice) => canOpen(choice.path, context))
  if (choices.length === 0) return null
  const choose = (chosen: string) => {
    setPath(chosen)
    setDefaultLandingPage(chosen)
  }
  return (
    <SettingsCard title="默认首页" description="登录后打开应用根路径时，优先进入你最常用的工作页面。">
      <Field label="登录后打开" htmlFor="landing-page" className="max-w-sm">
        <Select value={canOpen(path, context) ? path : ''} onValueChange={choose}>
          <SelectTrigger id="landing-page">
            <SelectValue placeholder="选择默认首页" />
          </SelectTrigger>
          <SelectContent>
            {choices.map((choice) => (
              <SelectItem key={choice.path} value={choice.path}>
                {choice.label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </Field>
    </SettingsCard>
  )
}

function ModulesCard() {
  const { currentWorkspace } = useWorkspace()
  const stored = currentWorkspace?.capability_profile?.cross_border_enabled === true
  const { jurisdiction } = resolveWorkspaceCapabilities(
    currentWorkspace?.jurisdiction_profile?.jurisdiction,
    currentWorkspace?.capability_profile,
  )
  return (
    <SettingsCard
      title="功能模块"
      description="这里控制的是工作区「有没有这个模块」。关掉后，对应分组不会出现在侧边栏和「新建页签」里；已录入的数据不会删除。"
    >
      {jurisdiction === 'CN' ? (
        <CrossBorderSwitch key={String(stored)} stored={stored} />
      ) : (
        <p className="text-muted-foreground text-sm">香港、澳门工作区按辖区自动启用属地业务能力，不需要单独开关。</p>
      )}
    </SettingsCard>
  )
}

function CrossBorderSwitch({ stored }: { stored: boolean }) {
  const [isOn, setOn] = useState(stored)
  const update = useUpdateWorkspace({ action: '保存模块开关', successMessage: '模块开关已保存' })
  const { canManageSettings } = usePermissions()
  const save = () => update.mutate({ capability_profile: { cross_border_enabled: isOn } })
  return (
    <>
      <SettingsRow
        htmlFor="cross-border"
        title="跨境业务"
        hint="默认关闭。启用后侧边栏出现「跨境业务」分组（业务伙伴、交易往来、资金结算、业务资料）。"
      >
        <Switch id="cross-border" disabled={!canManageSettings} checked={isOn} onCheckedChange={setOn} />
      </SettingsRow>
      {isOn !== stored && (
        <div className="flex justify-end gap-2">
          <Button variant="outline" size="sm" onClick={() => setOn(stored)}>
            撤销
          </Button>
          <Button size="sm" disabled={update.isPending} onClick={save}>
            {update.isPending ? '保存中…' : '保存模块开关'}
          </Button>
        </div>
      )}
    </>
  )
}

function useMenuGroups(customization: NavCustomization) {
  const context = useNavContext()
  const existing = filterNavGroups(SidebarNavCatalogue, { ...context, siteKey: null })
    .map((group) => ({ ...group, items: group.items.filter(({ url }) => canOpen(url, context)) }))
    .filter(({ items }) => items.length > 0)
  return applyNavCustomization(existing, { ...customization, hidden: [] })
}

function SidebarCard() {
  const { customization, saveCustomization, resetCustomization } = useNavCustomization()
  const groups = useMenuGroups(customization)
  const save = (next: NavCustomization | undefined) => next && saveCustomization(next)
  return (
    <SettingsCard
      title="侧边栏导航"
      description="隐藏不常用的入口，调整分组顺序，以及分组内各条目的顺序。设置会同步到你的其他设备。"
      action={
        <Button variant="ghost" size="sm" onClick={resetCustomization}>
          恢复默认
        </Button>
      }
    >
      {groups.map((group, index) => (
        <section key={group.label} aria-label={group.label} className="grid grid-cols-1 gap-1">
          <div className="flex items-center justify-between">
            <h3 className="font-medium text-muted-foreground text-sm">{group.label}</h3>
            <Movers
              name={`分组${group.label}`}
              isFirst={index === 0}
              isLast={index === groups.length - 1}
              onMove={(step) => save(moveGroup(groups, customization, group.label, step))}
            />
          </div>
          <ul className="divide-y rounded-card border">
            {group.items.map((item, position) => (
              <MenuEntry
                key={item.id}
                item={item}
                isShown={!customization.hidden.includes(item.id)}
                isFirst={position === 0}
                isLast={position === group.items.length - 1}
                onShow={(isShown) => save(showItem(groups, customization, item.id, isShown))}
                onMove={(step) => save(moveItem(groups, customization, item.id, step))}
              />
            ))}
          </ul>
        </section>
      ))}
      <p className="text-muted-foreground text-sm">
        隐藏的入口仍可通过直接访问链接打开；“新建页签”菜单会同步隐藏设置。
      </p>
    </SettingsCard>
  )
}

interface MoversProps {
  name: string
  isFirst: boolean
  isLast: boolean
  onMove: (step: 1 | -1) => void
}

const Movers = ({ name, isFirst, isLast, onMove }: MoversProps) => (
  <div className="flex">
    <Button variant="ghost" size="icon-sm" aria-label={`上移${name}`} disabled={isFirst} onClick={() => onMove(-1)}>
      <ArrowUpIcon aria-hidden />
    </Button>
    <Button variant="ghost" size="icon-sm" aria-label={`下移${name}`} disabled={isLast} onClick={() => onMove(1)}>
      <ArrowDownIcon aria-hidden />
    </Button>
  </div>
)

interface MenuEntryProps extends Omit<MoversProps, 'name'> {
  item: NavItem
  isShown: boolean
  onShow: (isShown: boolean) => void
}

function MenuEntry({ item, isShown, onShow, ...movers }: MenuEntryProps) {
  const ItemIcon = pageIcons[item.icon]
  const Eye = isShown ? EyeIcon : EyeSlashIcon
  return (
    <li className="flex items-center gap-2 py-1 pr-3 pl-3">
      <span className={cn('flex min-w-0 flex-1 items-center gap-2 text-body', !isShown && 'opacity-50')}>
        <ItemIcon aria-hidden className="size-icon shrink-0" />
        <span className="min-w-0 break-words">{item.title}</span>
      </span>
      <Movers name={item.title} {...movers} />
      <Eye aria-hidden className="size-icon shrink-0 text-muted-foreground max-[22rem]:hidden" />
      <Switch aria-label={`显示${item.title}`} checked={isShown} onCheckedChange={onShow} />
    </li>
  )
}

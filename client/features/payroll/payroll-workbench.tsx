import { Suspense, useState } from 'react'
import { useIsMemberKnown, usePermissions } from '#client/core/workspace/permissions.ts'
import { useSection } from '#client/shell/tabs/use-section.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import {
  sectionLook,
  sectionsRow,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
  useOpenTabInSight,
} from '#client/ui/tabs.tsx'
import { groupLabelOf, type PayrollGroup, type PayrollTabId, payrollGroupsOf } from '#domain/payroll/workbench.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { groupIcons, payrollTabs } from './tabs.ts'
import { TypedWagesKeeper } from './wages/typed-wages.tsx'

export function PayrollWorkbench({ company }: { company: Workspace }) {
  const isMemberKnown = useIsMemberKnown()
  const { isEmployee, canViewPayroll, canManagePayroll } = usePermissions()
  // Who is known and only read again keeps what they have typed.
  if (!isMemberKnown) return <Notice>正在确认薪酬权限…</Notice>
  if (isEmployee || !canViewPayroll) return <Notice>当前账号没有查看工作区薪酬数据的权限。</Notice>
  return (
    <div className="grid grid-cols-1 gap-3" data-payroll-readonly={canManagePayroll ? undefined : true}>
      <TypedWagesKeeper>
        <Groups groups={payrollGroupsOf(company)} />
      </TypedWagesKeeper>
    </div>
  )
}

const Notice = ({ children }: { children: string }) => (
  <p role="status" className="py-16 text-center text-muted-foreground text-sm">
    {children}
  </p>
)

function Groups({ groups }: { groups: PayrollGroup[] }) {
  const { group, tab, open } = useOpenTab(groups)
  const Body = tab && payrollTabs[tab].Page
  return (
    <>
      <nav ref={useOpenTabInSight<HTMLElement>()} aria-label="薪酬分类" className={sectionsRow}>
        {groups.map(({ label, description, tabs }) => {
          const GroupIcon = groupIcons[label]
          const [first] = tabs
          return (
            <button
              key={label}
              type="button"
              title={`${description} · ${tabs.length} 项`}
              aria-current={label === group.label}
              data-state={label === group.label ? 'active' : undefined}
              onClick={() => first && open(first.id)}
              className={sectionLook}
            >
              <GroupIcon aria-hidden className="size-icon" />
              {label}
              <span className="font-normal text-muted-foreground text-xs max-lg:hidden">{description}</span>
            </button>
          )
        })}
      </nav>
      <Tabs value={tab ?? ''} onValueChange={(next) => open(next as PayrollTabId)}>
        {/* The section above is lit: whoever sees it needs no heading. */}
        <h2 className="sr-only">{group.label}</h2>
        {group.tabs.length > 0 && (
          <TabsList aria-label={group.label}>
            {group.tabs.map(({ id, label }) => (
              <TabsTrigger key={id} value={id}>
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
        )}
        {tab && Body && (
          <TabsContent key={tab} value={tab}>
            <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
              <Body />
            </Suspense>
          </TabsContent>
        )}
      </Tabs>
    </>
  )
}

/** An address that names no tab, or one that isn't shown, leaves the open one where it is. */
function useOpenTab(groups: PayrollGroup[]) {
  const [kept, setKept] = useState<PayrollTabId>('employees')
  const groupOf = (id: PayrollTabId) => groups.find(({ label }) => label === groupLabelOf(id)) as PayrollGroup
  const inGroup = groupOf(kept).tabs.map(({ id }) => id)
  const usual = inGroup.includes(kept) ? kept : (inGroup[0] ?? kept)
  const { section, open } = useSection(
    groups.flatMap(({ tabs }) => tabs.map(({ id }) => id)),
    { usual, naming: (tab) => () => ({ tab }), isMended: usual !== kept },
  )
  if (section !== usual) setKept(section)
  const group = groupOf(section)
  return { group, tab: group.tabs.find(({ id }) => id === section)?.id, open }
}

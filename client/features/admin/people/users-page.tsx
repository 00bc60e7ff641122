/*
 * Lists the platform's users with search, a status filter and paging, and opens a dialog for
 * whatever the operator picks on a row. The page number, the search text and the status make up
 * the query of one read, whose answer feeds both the table and the foot below it. A row action
 * only puts its kind and user into asked; that state decides which dialog to show, and the write
 * starts from the dialog.
 */
import { type ReactNode, useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { CardActs, type RowAct, RowActs } from '#client/ui/row-acts.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { type PlatformUser, platformUsersApi } from '#domain/admin/people/users.ts'
import { ListFoot } from '../admin-list-pagination.tsx'
import { usersFamily } from '../families.ts'
import { useListPage } from '../use-list-page.ts'
import { useDeleteAdminUser } from './use-platform-users.ts'
import { ResetPasswordDialog, type UserAct, UserActionConfirmation, UserErasureDialog } from './user-dialogs.tsx'

/**
 * The as const keeps the values literal, so that Status below is drawn from them and a new choice
 * widens the type by itself.
 */
const statuses = [
  { value: 'all', label: '全部状态' },
  { value: 'active', label: '正常' },
  { value: 'banned', label: '已封禁' },
] as const
type Status = (typeof statuses)[number]['value']

/**
 * An account with a password but no WeChat gives [false, '密码'], and the filter leaves ['密码']. With
 * neither, the result is an empty list.
 */
const waysIn = ({ has_wechat: hasWechat, has_password: hasPassword }: PlatformUser) =>
  [hasWechat && '微信', hasPassword && '密码'].filter((way) => way !== false)

const columns: Column<PlatformUser>[] = [
  {
    title: '用户',
    // Uses || rather than ??, so that an empty name also gives way to the email.
    value: ({ name, email }) => name || email,
    show: ({ name, email }) => <span className="font-medium">{name || email}</span>,
    below: ({ email }) => email,
  },
  {
    title: '登录方式',
    value: (user) => waysIn(user).join('、'),
    show: (user) => (
      <span className="flex gap-1">
        {waysIn(user).map((way) => (
          <ToneBadge key={way}>{way}</ToneBadge>
        ))}
      </span>
    ),
    width: 'w-28',
    isWideOnly: true,
  },
  figureColumn({ title: '工作区', value: ({ workspace_count: count }) => count, width: 'w-20' }),
  figureColumn({ title: '活跃会话', value: ({ active_sessions: count }) => count, width: 'w-24' }),
  {
    title: '状态',
    // This text speaks of the ban alone; the drawn cell adds a badge for a super-administrator.
    value: ({ is_banned: isBanned }) => (isBanned ? '已封禁' : '正常'),
    show: ({ is_super_admin: isSuper, is_banned: isBanned }) => (
      <span className="flex items-center gap-1.5">
        {isSuper && <ToneBadge tone="primary">管理员</ToneBadge>}
        {isBanned ? <StateBadge>已封禁</StateBadge> : <span className="text-muted-foreground">正常</span>}
      </span>
    ),
    width: 'w-36',
  },
  {
    title: '注册时间',
    value: ({ created_at: at }) => momentText(at, 'day'),
    isQuiet: true,
    width: 'w-28',
    isWideOnly: true,
  },
]

/**
 * Much the same facts as the table row, laid out as a card. waysIn adds zero to two parts to the
 * joined line, so an account with neither way leaves no stray separator.
 */
const UserCard = ({ user, actions }: { user: PlatformUser; actions: ReactNode }) => (
  <div className="grid grid-cols-1 gap-1">
    <div className="flex min-h-6 items-center gap-2">
      <span className="truncate font-medium">{user.name || user.email}</span>
      {user.is_super_admin && <ToneBadge tone="primary">管理员</ToneBadge>}
      {user.is_banned && <StateBadge>已封禁</StateBadge>}
      <CardActs>{actions}</CardActs>
    </div>
    <span className="truncate text-muted-foreground text-xs">{user.email}</span>
    <span className="text-muted-foreground text-xs tabular-nums">
      {[...waysIn(user), `${user.workspace_count} 个工作区`, `${user.active_sessions} 个会话`].join(' · ')}
      {` · ${momentText(user.created_at, 'day')} 注册`}
    </span>
  </div>
)

/**
 * The kinds of UserAct share one confirmation; reset and erase have dialogs of their own.
 */
type Asked = UserAct | { kind: 'reset' | 'erase'; user: PlatformUser }

/** What may be done with somebody, as far as the operator may. */
function useActsOn(ask: (asked: Asked) => void) {
  const { may } = usePermissions()
  return (user: PlatformUser) => {
    // Names the user for RowActs; the id is the last resort, when both email and name are empty.
    const of = user.email || user.name || user.id
    const act = (label: string, kind: Asked['kind'], isRemoval = false): RowAct => ({
      label,
      isRemoval,
      run: () => ask({ kind, user }),
    })
    const unban = user.is_banned && may(platformUsersApi.unban) && act('解封', 'unban')
    // What doesn't apply stays in the array as false. Take a banned super-administrator and an
    // operator who may do everything: unban becomes next, and others holds the switch, the reset
    // and two false entries, because banning needs a user who isn't banned and erasure one who
    // isn't a super-administrator.
    const others = [
      may(platformUsersApi.setSuperAdmin) && act('切换管理员', 'toggle-admin'),
      may(platformUsersApi.resetPassword) && act('重置密码', 'reset'),
      !user.is_banned && may(platformUsersApi.ban) && act('封禁', 'ban'),
      !user.is_super_admin && may(platformUsersApi.erase) && act('注销用户', 'erase', true),
    ]
    return <RowActs of={of} next={unban} others={others} />
  }
}

export default function UsersPage() {
  const { page, setPage, fromStart } = useListPage()
  const [search, setSearch] = useState('')
  const [status, setStatus] = useState<Status>('all')
  const [asked, setAsked] = useState<Asked | null>(null)
  // Held by the page because a dialog is unmounted on closing and its hook state goes with it;
  // here a running erasure is still known when the next dialog opens.
  const erasure = useDeleteAdminUser()
  const actions = useActsOn(setAsked)
  // Filters at rest are left out of the query: page 2 with no search and the status banned gives {
  // page: 2, status: 'banned' }, and 'all' is never sent.
  const list = useRead(usersFamily, platformUsersApi.list, {
    query: { page, ...(search && { search }), ...(status !== 'all' && { status }) },
  })
  const { data } = list
  const close = () => setAsked(null)
  // In the last branch below, ruling out reset and erase narrows asked.kind to the kinds of
  // UserAct, so a further kind in Asked needs a branch of its own to compile.
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar
        search={<FilterSearch placeholder="搜索邮箱或姓名..." value={search} onChange={fromStart(setSearch)} />}
      >
        <FilterChoice label="状态" value={status} options={statuses} onChange={fromStart(setStatus)} />
      </FilterBar>
      <Card>
        <DataTable
          label="用户"
          list={{ ...list, data: data?.users }}
          what="用户"
          columns={columns}
          keyOf={({ id }) => id}
          actions={actions}
          actionsWidth="w-24"
          card={(user) => <UserCard user={user} actions={actions(user)} />}
          empty="暂无数据"
        />
        <ListFoot list={data} onPageChange={setPage} />
      </Card>
      {asked?.kind === 'reset' && <ResetPasswordDialog user={asked.user} onClose={close} />}
      {asked?.kind === 'erase' && <UserErasureDialog user={asked.user} erasure={erasure} onClose={close} />}
      {asked && asked.kind !== 'reset' && asked.kind !== 'erase' && (
        <UserActionConfirmation act={{ kind: asked.kind, user: asked.user }} onClose={close} />
      )}
    </PageContainer>
  )
}

/*
 * Lets an operator give one user one admin role. The dialog owns both picks and hands each list
 * its chosen id and a setter, so the lists only report a choice; nothing is sent until the button
 * calls assign with both ids present. Success closes the dialog through onClose, whereas a failure
 * leaves it open with the picks intact.
 */
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { Button } from '#client/ui/button.tsx'
import { ChoiceList } from '#client/ui/choice-list.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { SearchInput } from '#client/ui/search-input.tsx'
import { platformUsersApi } from '#domain/admin/people/users.ts'
import { usersFamily } from '../families.ts'
import { useAdminRoles, useAssignAdminRole } from './use-roles.ts'

const loading = <LoadingIndicator className="py-4" />

interface PickProps {
  chosen: string | undefined
  onChoose: (id: string) => void
}

/**
 * The pick lives in the dialog, so it outlasts a new search even when the chosen user is no longer
 * among the rows.
 */
function UserPick({ chosen, onChoose }: PickProps) {
  const [search, setSearch] = useState('')
  // An empty search spreads to nothing, so the parameter is left out rather than sent empty: 'ann'
  // gives search and limit, '' gives the limit alone. Ten users at most are asked for, so the rest
  // are reached by narrowing the words.
  const list = useRead(usersFamily, platformUsersApi.list, { query: { ...(search && { search }), limit: 10 } })
  return (
    <div className="grid gap-2">
      <Field label="搜索用户（邮箱）" htmlFor="role-holder">
        <SearchInput id="role-holder" placeholder="输入邮箱关键词…" value={search} onChange={setSearch} />
      </Field>
      <ListState list={list} what="用户" loading={loading}>
        {({ users }) =>
          users.length > 0 && (
            <ChoiceList
              label="用户"
              rows={users}
              keyOf={({ id }) => id}
              chosen={chosen}
              onChoose={onChoose}
              question={search}
              rowHeight={44}
              className="max-h-48"
            >
              {({ email, name }) => (
                <span className="min-w-0 truncate text-sm">
                  {email}
                  {name && ` (${name})`}
                </span>
              )}
            </ChoiceList>
          )
        }
      </ListState>
    </div>
  )
}

/**
 * Roles are read without a search field, hence the constant empty question.
 */
function RolePick({ chosen, onChoose }: PickProps) {
  return (
    <div className="grid gap-2">
      <p className="font-medium text-body">选择角色</p>
      <ListState list={useAdminRoles()} what="角色" loading={loading}>
        {({ roles }) => (
          <ChoiceList
            label="选择角色"
            rows={roles}
            keyOf={({ id }) => id}
            chosen={chosen}
            onChoose={onChoose}
            question=""
            rowHeight={44}
            className="max-h-48"
          >
            {({ display_name: label, name }) => (
              <span className="min-w-0 truncate text-sm">
                {label} <span className="text-muted-foreground">({name})</span>
              </span>
            )}
          </ChoiceList>
        )}
      </ListState>
    </div>
  )
}

export function AssignRoleDialog({ onClose }: { onClose: () => void }) {
  const assignment = useAssignAdminRole()
  const [userId, setUserId] = useState<string>()
  const [roleId, setRoleId] = useState<string>()
  const isBusy = assignment.isPending
  // The two checks narrow the ids from string | undefined to string for the call, and make it do
  // nothing while either is missing, in step with the disabled button.
  const assign = () =>
    userId &&
    roleId &&
    assignment.mutate({ params: { user_id: userId }, body: { role_id: roleId } }, { onSuccess: onClose })
  // Open for as long as it is mounted, so the parent shows and hides it by rendering it, and each
  // mounting starts with no picks. Requests to close are ignored while the assignment is pending.
  return (
    <Dialog open onOpenChange={() => isBusy || onClose()}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>分配角色</DialogTitle>
        </DialogHeader>
        <div className="grid gap-4">
          <UserPick chosen={userId} onChoose={setUserId} />
          <RolePick chosen={roleId} onChoose={setRoleId} />
        </div>
        <DialogFooter>
          <Button type="button" variant="outline" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button type="button" disabled={!userId || !roleId || isBusy} onClick={assign}>
            {isBusy ? '分配中…' : '分配'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

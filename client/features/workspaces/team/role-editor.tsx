import { type FormEvent, useId, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { PermissionCatalogue } from '#domain/permissions.ts'
import { FieldWithHelp } from '../fields/field-with-help.tsx'
import { stickyFooter } from '../fields/sticky-footer.ts'
import { type RoleDraft, useWorkspaceRoles } from './use-team.ts'

interface RoleEditorProps {
  draft: RoleDraft
  onChange: (draft: RoleDraft) => void
  isSaving: boolean
  onSave: () => void
  onClose: () => void
}

const asCode = (text: string): string => text.toLowerCase().replace(/[^a-z0-9_]/g, '_')

export function RoleEditor({ draft, onChange, isSaving, onSave, onClose }: RoleEditorProps) {
  const id = useId()
  const { capabilities } = useWorkspaceRoles()
  const isEditing = draft.role !== null
  const canSave = !isSaving && draft.name.length >= 3 && draft.displayName.trim() !== ''
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (canSave) onSave()
  }
  return (
    <Dialog open onOpenChange={(open) => !open && !isSaving && onClose()}>
      <DialogContent className="max-w-2xl">
        <DialogHeader>
          <DialogTitle>{isEditing ? '编辑自定义角色' : '新建自定义角色'}</DialogTitle>
          <DialogDescription>角色资料和权限点分别受控；只能新增你当前拥有且允许委派的权限点。</DialogDescription>
        </DialogHeader>
        <form onSubmit={submit} className="grid gap-4">
          <div className="grid gap-4 sm:grid-cols-2">
            <FieldWithHelp label="角色代码" htmlFor={`${id}code`}>
              <Input
                id={`${id}code`}
                className="font-mono"
                maxLength={50}
                disabled={isEditing}
                placeholder="例如：bookkeeping_reviewer"
                value={draft.name}
                onChange={({ target }) => onChange({ ...draft, name: asCode(target.value) })}
              />
            </FieldWithHelp>
            <FieldWithHelp label="显示名称" htmlFor={`${id}name`}>
              <Input
                id={`${id}name`}
                maxLength={50}
                value={draft.displayName}
                onChange={({ target }) => onChange({ ...draft, displayName: target.value })}
              />
            </FieldWithHelp>
          </div>
          <FieldWithHelp label="说明" htmlFor={`${id}description`}>
            <Textarea
              id={`${id}description`}
              rows={2}
              maxLength={500}
              value={draft.description}
              onChange={({ target }) => onChange({ ...draft, description: target.value })}
            />
          </FieldWithHelp>
          {!isEditing || capabilities.can_assign_permissions ? (
            <PermissionList draft={draft} onChange={(codes) => onChange({ ...draft, codes })} />
          ) : (
            <p className="text-muted-foreground text-sm">当前权限仅允许编辑角色资料，不能修改该角色的权限点集合。</p>
          )}
          <DialogFooter className={stickyFooter}>
            <Button type="button" variant="outline" disabled={isSaving} onClick={onClose}>
              取消
            </Button>
            <Button type="submit" disabled={!canSave}>
              {isSaving && <LoadingIndicator label="正在保存" />}
              保存角色
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}

interface PermissionListProps {
  draft: RoleDraft
  onChange: (codes: string[]) => void
}

/** What may be ticked, and what the role holds beyond that, which can only be taken away. */
function PermissionList({ draft: { role, codes }, onChange }: PermissionListProps) {
  const id = useId()
  const { delegablePermissions, capabilities } = useWorkspaceRoles()
  const [listed] = useState(() => [...new Set([...delegablePermissions, ...(role?.permissions ?? [])])].sort())
  const toggle = (code: string) =>
    onChange(codes.includes(code) ? codes.filter((one) => one !== code) : [...codes, code].sort())
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1.5 font-medium text-body">权限点（{codes.length}）</legend>
      <ul className="grid max-h-72 overflow-y-auto rounded-card border p-1 sm:grid-cols-2">
        {listed.map((code) => {
          const isDelegable = delegablePermissions.includes(code)
          const isTicked = codes.includes(code)
          return (
            <li key={code} className="min-w-0">
              <label
                htmlFor={id + code}
                className="flex cursor-pointer items-start gap-2.5 rounded-menu-item px-2 py-1.5 hover:bg-accent"
              >
                <Checkbox
                  id={id + code}
                  className="mt-0.5"
                  checked={isTicked}
                  disabled={!capabilities.can_assign_permissions || (!isDelegable && !isTicked)}
                  onCheckedChange={() => toggle(code)}
                />
                <span className="grid min-w-0 text-sm">
                  <span>{PermissionCatalogue.get(code)?.description}</span>
                  <span className="break-all text-muted-foreground text-xs">
                    {code}
                    {!isDelegable && '（当前不可委派，仅可移除）'}
                  </span>
                </span>
              </label>
            </li>
          )
        })}
      </ul>
    </fieldset>
  )
}

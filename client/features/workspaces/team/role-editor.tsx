import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { NewRole } from '#domain/workspaces/members.ts'
import { PermissionList } from './permission-list.tsx'
import { type RoleDraft, useSaveRole, useWorkspaceRoles } from './use-team.ts'

const { name, display_name, permission_codes } = NewRole.shape
const asCode = (text: string): string => text.toLowerCase().replace(/[^a-z0-9_]/g, '_')

const Role = z.object({
  name: z.string().transform(asCode).pipe(name),
  display_name,
  description: z.string().trim().max(500, '说明最多500个字符'),
  codes: permission_codes.unwrap(),
})

export function RoleEditor({ draft: { role, ...start }, onClose }: { draft: RoleDraft; onClose: () => void }) {
  const { capabilities } = useWorkspaceRoles()
  const save = useSaveRole()
  const isEditing = role !== null
  return (
    <FormDialog
      title={isEditing ? '编辑自定义角色' : '新建自定义角色'}
      description="角色资料和权限点分别受控；只能新增你当前拥有且允许委派的权限点。"
      schema={Role}
      start={start}
      isShared={isEditing}
      save={(typed) => save({ role, ...typed })}
      action="保存角色"
      isReady={(typed) => typed.name.length >= 3 && typed.display_name.trim() !== ''}
      onClose={onClose}
      className="max-w-2xl"
    >
      {({ control, watch, setValue }) => (
        <>
          <TextField
            control={control}
            name="name"
            label="角色代码"
            maxLength={50}
            disabled={isEditing}
            placeholder="例如：bookkeeping_reviewer"
          />
          <TextField control={control} name="display_name" label="显示名称" maxLength={50} />
          <LongTextField
            control={control}
            name="description"
            label="说明"
            rows={2}
            maxLength={500}
            className="col-span-full"
          />
          {!isEditing || capabilities.can_assign_permissions ? (
            <PermissionList
              held={role?.permissions ?? []}
              codes={watch('codes')}
              onChange={(codes) => setValue('codes', codes, { shouldDirty: true })}
            />
          ) : (
            <p className="col-span-full text-muted-foreground text-sm">
              当前权限仅允许编辑角色资料，不能修改该角色的权限点集合。
            </p>
          )}
        </>
      )}
    </FormDialog>
  )
}

/*
 * Dialogs to create, edit or look at a console role. Creating and editing share one shape: a
 * FormDialog holds the values, RoleTexts draws the two common text fields, and PermissionPicker
 * gets the ticked codes from watch and writes them back with setValue. On saving, the body passes
 * through sentOf to the write hook, whose promise is handed back to FormDialog. A system role gets
 * RoleView in place of the edit form.
 */
import type { Control, FieldValues, Path } from 'react-hook-form'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { type ConsoleRole, NewRole, RoleDetails } from '#domain/admin/people/roles.ts'
import { PermissionPicker } from './permission-picker.tsx'
import { useCreateAdminRole, useUpdateAdminRole } from './use-roles.ts'

interface Typed extends FieldValues {
  display_name: string
  description?: string | null | undefined
}

/**
 * Generic over the form's values, since the create form has a name field that the edit form lacks.
 * The field names are cast because TypeScript can't prove that a literal is a path of a type still
 * open.
 */
function RoleTexts<Values extends Typed, Sent>({ control }: { control: Control<Values, unknown, Sent> }) {
  return (
    <>
      <TextField
        control={control}
        name={'display_name' as Path<Values>}
        label="显示名称"
        isRequired
        placeholder="例如: 内容审核员"
      />
      <LongTextField
        control={control}
        name={'description' as Path<Values>}
        label="描述（可选）"
        rows={2}
        className="col-span-full"
      />
    </>
  )
}

/** An emptied description isn't sent, and the service forgets the old one. */
const sentOf = <Body extends { description?: string | null | undefined }>({ description, ...body }: Body) => ({
  ...body,
  ...(description && { description }),
})

/**
 * The picker isn't a registered field, so setValue carries its codes into the form, and
 * shouldDirty makes that count as a change, as typing in a text field does.
 */
export function CreateRoleDialog({ onClose }: { onClose: () => void }) {
  const create = useCreateAdminRole()
  return (
    <FormDialog
      title="新建角色"
      schema={NewRole}
      start={{ name: '', display_name: '', description: '', permissions: [] }}
      save={(body) => create.mutateAsync({ body: sentOf(body) })}
      action="创建"
      busy="创建中…"
      onClose={onClose}
    >
      {({ control, watch, setValue }) => (
        <>
          <TextField control={control} name="name" label="角色标识" isRequired placeholder="例如: content_moderator" />
          <RoleTexts control={control} />
          <PermissionPicker
            codes={watch('permissions')}
            onChange={(codes) => setValue('permissions', codes, { shouldDirty: true })}
          />
        </>
      )}
    </FormDialog>
  )
}

/**
 * The name stands in the title and has no field here. A null description starts as an empty
 * string, and the role as given goes along in the body as seen.
 */
export function EditRoleDialog({ role, onClose }: { role: ConsoleRole; onClose: () => void }) {
  const update = useUpdateAdminRole()
  // Must stay below the hook, since React needs the same hooks to run at each render.
  if (role.is_system) return <RoleView role={role} onClose={onClose} />
  return (
    <FormDialog
      title={`编辑角色 — ${role.name}`}
      schema={RoleDetails}
      start={{ display_name: role.display_name, description: role.description ?? '', permissions: role.permissions }}
      isShared
      save={(body) => update.mutateAsync({ params: { id: role.id }, body: { ...sentOf(body), seen: role } })}
      action="保存"
      busy="保存中…"
      onClose={onClose}
    >
      {({ control, watch, setValue }) => (
        <>
          <RoleTexts control={control} />
          <PermissionPicker
            codes={watch('permissions')}
            onChange={(codes) => setValue('permissions', codes, { shouldDirty: true })}
          />
        </>
      )}
    </FormDialog>
  )
}

/**
 * Read-only view for system roles. The dialog is fixed open, so it goes away when the parent stops
 * rendering it after onClose. The picker requires an onChange, which does nothing here because its
 * boxes are disabled.
 */
const RoleView = ({ role, onClose }: { role: ConsoleRole; onClose: () => void }) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent aria-describedby={undefined}>
      <DialogHeader>
        <DialogTitle>查看角色权限 — {role.name}</DialogTitle>
      </DialogHeader>
      <dl className="grid gap-3">
        <Fact name="显示名称">{role.display_name}</Fact>
        <Fact name="描述（可选）">{role.description}</Fact>
      </dl>
      <PermissionPicker codes={role.permissions} isReadOnly onChange={() => undefined} />
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onClose}>
          关闭
        </Button>
      </DialogFooter>
    </DialogContent>
  </Dialog>
)

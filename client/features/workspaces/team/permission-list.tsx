import { useId } from 'react'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { PermissionCatalogue, type PermissionEntry } from '#domain/permissions.ts'
import { useWorkspaceRoles } from './use-team.ts'

interface PermissionListProps {
  /** What the role held before; what nobody may hand on can only be taken away. */
  held: readonly string[]
  codes: readonly string[]
  onChange: (codes: string[]) => void
}

export function PermissionList({ held, codes, onChange }: PermissionListProps) {
  const id = useId()
  const { delegablePermissions, capabilities } = useWorkspaceRoles()
  const listed = [...PermissionCatalogue.values()].filter(
    ({ code }) => delegablePermissions.includes(code) || held.includes(code),
  )
  const categories = [...new Set(listed.map(({ category }) => category))]
  const toggle = (code: string) =>
    onChange(codes.includes(code) ? codes.filter((one) => one !== code) : [...codes, code].sort())
  const permission = ({ code, description }: PermissionEntry) => {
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
            <span>{description}</span>
            <span className="break-all text-muted-foreground text-xs">
              {code}
              {!isDelegable && '（当前不可委派，仅可移除）'}
            </span>
          </span>
        </label>
      </li>
    )
  }
  return (
    <fieldset className="col-span-full min-w-0">
      <legend className="mb-1.5 font-medium text-body">权限点（{codes.length}）</legend>
      {/* Positioned, so that it also holds the boxes' own hidden inputs, which would lengthen the dialog. */}
      <div className="relative max-h-72 overflow-y-auto rounded-card border">
        {categories.map((category) => {
          const entries = listed.filter((entry) => entry.category === category)
          return (
            <section key={category} aria-label={category}>
              <h3 className="sticky top-0 z-2 flex justify-between border-b bg-sidebar px-3 py-1.5 text-muted-foreground text-xs">
                {category}
                <span className="tabular-nums">
                  {entries.filter(({ code }) => codes.includes(code)).length} / {entries.length}
                </span>
              </h3>
              <ul className="grid p-1 sm:grid-cols-2">{entries.map(permission)}</ul>
            </section>
          )
        })}
      </div>
    </fieldset>
  )
}

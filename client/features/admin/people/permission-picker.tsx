/*
 * Draws the permissions a role can hold as a scrolling list of checkboxes, grouped by resource.
 * The list is read through useAdminRolePermissions and split into one section per resource. The
 * ticked codes belong to the caller: the picker keeps no selection of its own, works out the next
 * list on a click and hands it to onChange, and the boxes follow when the new codes come back as a
 * prop.
 */
import { useId } from 'react'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import type { ConsoleCode } from '#domain/admin/codes.ts'
import { groupPermissionsByResource } from './permission-groups.ts'
import { useAdminRolePermissions } from './use-roles.ts'

interface PermissionPickerProps {
  codes: readonly ConsoleCode[]
  isReadOnly?: boolean
  onChange: (codes: ConsoleCode[]) => void
}

export function PermissionPicker({ codes, isReadOnly = false, onChange }: PermissionPickerProps) {
  // Prefixes the ids of the boxes, so that a label finds its own box even when two pickers stand
  // on one page.
  const id = useId()
  const permissions = useAdminRolePermissions()
  // Builds a new array and leaves the prop alone. With codes [a, b], toggling b gives [a] and
  // toggling c gives [a, b, c]. A held code that has no box in the list stays in the array.
  const toggle = (code: ConsoleCode) =>
    onChange(codes.includes(code) ? codes.filter((one) => one !== code) : [...codes, code])
  return (
    <fieldset className="col-span-full min-w-0">
      <legend className="mb-1.5 font-medium text-body">权限</legend>
      {/* Positioned, so that it also holds the boxes' own hidden inputs, which would lengthen the dialog. */}
      <div className="relative max-h-72 overflow-y-auto rounded-card border">
        <ListState list={permissions} what="权限">
          {(answer) =>
            groupPermissionsByResource(answer.permissions).map(([resource, entries]) => (
              <section key={resource} aria-label={resource}>
                <h3 className="sticky top-0 z-2 border-b bg-sidebar px-3 py-1.5 text-muted-foreground text-xs">
                  {resource}
                </h3>
                <ul className="grid p-1">
                  {entries.map(({ code, description }) => (
                    <li key={code}>
                      <label
                        htmlFor={id + code}
                        className="flex items-center gap-2.5 rounded-menu-item px-2 py-1.5 text-sm hover:bg-accent"
                      >
                        <Checkbox
                          id={id + code}
                          checked={codes.includes(code)}
                          disabled={isReadOnly}
                          onCheckedChange={() => toggle(code)}
                        />
                        <span className="min-w-0">
                          {code}
                          {description && <span className="text-muted-foreground"> — {description}</span>}
                        </span>
                      </label>
                    </li>
                  ))}
                </ul>
              </section>
            ))
          }
        </ListState>
      </div>
    </fieldset>
  )
}

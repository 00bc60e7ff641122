import { expect, it } from 'vitest'
import { accessDenialMessage } from './access-denials.ts'
import { delegablePermissions, hasPermission, PermissionCatalogue, permissionsOfRole } from './permissions.ts'

it('knows 134 codes, of which the owner alone holds two', () => {
  expect(PermissionCatalogue.size).toBe(134)
  const admins = new Set(permissionsOfRole('admin'))
  expect(permissionsOfRole('owner').filter((code) => !admins.has(code))).toEqual([
    'workspace:delete',
    'workspace:owner_transfer',
  ])
  expect(delegablePermissions(permissionsOfRole('owner'))).toEqual(permissionsOfRole('admin'))
  expect(permissionsOfRole('employee')).toEqual([
    'expense:create',
    'expense:view',
    'payroll:payslip_view',
    'payroll:view',
  ])
})

it('never takes an unknown code for held', () => {
  expect(hasPermission(['entries:post', 'entries:invent'], 'entries:post')).toBe(true)
  expect(hasPermission(['entries:post', 'entries:invent'], 'entries:invent')).toBe(false)
})

it('has a sentence for every refusal', () => {
  expect(accessDenialMessage('PERMISSION_NOT_GRANTED')).toContain('当前角色')
  expect(accessDenialMessage('toString')).toBe('你没有执行该操作的权限。')
})

import { expect, test } from 'vitest'
import { accessDenialMessage } from './access-denials.ts'
import {
  delegablePermissions,
  hasPermission,
  isKnownPermission,
  PermissionCatalogue,
  permissionsOfRole,
  SystemRoles,
} from './permissions.ts'

const entries = [...PermissionCatalogue.values()]

test('the catalogue is whole, and each code stands in it once', () => {
  const count = (risk: string) => entries.filter(({ riskLevel }) => riskLevel === risk).length
  expect(entries).toHaveLength(134)
  expect(['read', 'write', 'delete', 'critical'].map(count)).toEqual([37, 79, 12, 6])
  expect(PermissionCatalogue.get('payroll:view')).toEqual({
    code: 'payroll:view',
    category: '薪酬',
    description: '查看薪酬数据',
    riskLevel: 'read',
    isDelegable: true,
    ownerOnly: false,
    systemRoles: ['finance_specialist', 'employee'],
  })
  expect(new Set(entries.map(({ description }) => description)).size).toBe(134)
})

test('roles hold what the catalogue gives them', () => {
  const ownerOnly = ['workspace:delete', 'workspace:owner_transfer']
  const [owner, admin] = [permissionsOfRole('owner'), permissionsOfRole('admin')]
  expect(owner).toHaveLength(134)
  expect(owner.filter((code) => !admin.includes(code))).toEqual(ownerOnly)
  expect(delegablePermissions(owner)).toEqual(admin)
  expect(permissionsOfRole('employee')).toEqual([
    'expense:create',
    'expense:view',
    'payroll:payslip_view',
    'payroll:view',
  ])
  expect(SystemRoles.map((role) => permissionsOfRole(role).length)).toEqual([132, 72, 70, 47, 37, 33, 4])
  expect(permissionsOfRole('constructor')).toEqual([])
})

test.each([
  [['entries:post'], 'entries:post', true],
  [['entries:view'], 'entries:post', false],
  [['entries:teleport'], 'entries:teleport', false],
  [['toString'], 'toString', false],
])('a list of %j holds %s: %s', (codes, code, held) => {
  expect(hasPermission(codes, code)).toBe(held)
  expect(held && !isKnownPermission(code)).toBe(false)
})

test.each([
  ['MEMBERSHIP_EXPIRED', '你的成员身份已过期，请联系管理员。'],
  ['SOMETHING_NEW', '你没有执行该操作的权限。'],
  ['', '你没有执行该操作的权限。'],
  ['toString', '你没有执行该操作的权限。'],
])('a refusal for “%s” says why', (reason, message) => {
  expect(accessDenialMessage(reason)).toBe(message)
})

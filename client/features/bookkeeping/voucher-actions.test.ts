import { expect, it } from 'vitest'
import { mayTake, type VoucherAction } from './voucher-actions.ts'

const everything = { canEdit: true, canDelete: true, canApprove: true, canPost: true }
const plain = { voucher_type: 'general', is_reversed: false, is_fixed: false, reverses_entry_id: null } as const
const actions: VoucherAction[] = ['edit', 'remove', 'unpost', 'reverse']

it.each<[string, Parameters<typeof mayTake>[2], VoucherAction[]]>([
  ['a posted voucher', { ...plain, status: 'posted' }, ['unpost', 'reverse']],
  ['one that is taken back', { ...plain, status: 'posted', is_reversed: true }, ['reverse']],
  ['that of wages', { ...plain, status: 'posted', is_fixed: true }, ['reverse']],
  ['the draft that takes it back', { ...plain, status: 'draft', is_fixed: true, reverses_entry_id: 'v' }, ['remove']],
  ['that one posted', { ...plain, status: 'posted', is_fixed: true, reverses_entry_id: 'v' }, []],
  ['a transfer of profit', { ...plain, status: 'posted', voucher_type: 'closing' }, ['reverse']],
])('offers for %s only what the service does', (_, entry, offered) => {
  expect(actions.filter((action) => mayTake(action, everything, entry))).toEqual(offered)
})

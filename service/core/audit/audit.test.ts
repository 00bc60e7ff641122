/*
 * Runs `masked` and `toldOf` separately and compares whole results, so values that must stay
 * untouched are checked too.
 */
import { expect, it } from 'vitest'
import { masked, toldOf } from './audit.ts'

// The mobile given as a number comes back as text, seven stars and four digits. `bankAccount`
// matches because keys are first turned to snake case.
it.each([
  [{ id_number: '330102199001011234' }, { id_number: '**************1234' }],
  [{ contacts: [{ name: '李雷', mobile: 13800138000 }] }, { contacts: [{ name: '李雷', mobile: '*******8000' }] }],
  [{ bankAccount: '6222021234567890' }, { bankAccount: '************7890' }],
  [
    { access_token: 'abcdef', password: '密码' },
    { access_token: '****', password: '****' },
  ],
  [{ settings: { api_key: 'sk-1', phone: '' } }, { settings: { api_key: '****', phone: '' } }],
  [
    { total: '800.00', is_active: true, phone: null },
    { total: '800.00', is_active: true, phone: null },
  ],
])('keeps what identifies people and opens doors out of the log: %o', (values, kept) =>
  expect(masked(values)).toEqual(kept),
)

// 3000 quoted letters, 2999 commas and 2 brackets make 12001 characters, above the limit of 5000;
// the pattern's 5 + 495 are the 500 kept.
it.each([
  ['a short text', '摘要', '摘要'],
  ['a long text', '长'.repeat(48_000), `${'长'.repeat(500)}…（共48000字）`],
  ['the permissions of a role', Array(150).fill('entries:view'), Array(150).fill('entries:view')],
  ['a long list', Array(3000).fill('a'), expect.stringMatching(/^\["a",.{495}…（共12001字）$/)],
  ['nothing', undefined, undefined],
])('keeps of %s what tells people something', (_, value, kept) => expect(toldOf({ value })).toEqual({ value: kept }))

import { expect, it } from 'vitest'
import type { Account } from '#domain/bookkeeping/api.ts'
import { matching } from './account-picker.tsx'

const account = (code: string, name: string, parent_id: string | null = null) => ({ id: code, code, name, parent_id })
const chart = [
  account('1001', '库存现金'),
  account('1002', '银行存款'),
  account('1002.01', '基本户', '1002'),
  account('1012', 'Petty Cash'),
] as Account[]

it.each([
  ['', ['1001', '1002', '1002.01', '1012']],
  ['100', ['1001', '1002', '1002.01']],
  [' cash ', ['1012']],
  ['银行', ['1002', '1002.01']],
  ['基本', ['1002.01']],
  ['100201', ['1002.01']],
  ['9999', []],
])('finds for “%s” what has it in code or name, and the accounts below', (text, codes) => {
  expect(matching(chart, text).map(({ code }) => code)).toEqual(codes)
})

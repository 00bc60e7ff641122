/*
 * Checks the two judgements about bank accounts: which ledger account may carry one, and what
 * remains of a model's answer. Both tables show tolerance for surrounding blanks.
 */
import { expect, it } from 'vitest'
import { isBankLedgerAccount } from './account.ts'
import { normalizeParsedBankAccount } from './parsed-account.ts'

it.each([
  [{ code: '1002' }, true],
  [{ code: ' 1002.01 ', is_leaf: true }, true],
  [{ code: '1002', is_leaf: false }, false],
  [{ code: '1012', is_leaf: true }, false],
])('a bank account on %o: %s', (account, isFit) => expect(isBankLedgerAccount(account)).toBe(isFit))

/**
 * Spread before the expected finds, so each row below names only the fields that survive.
 */
const nothing = { account_name: null, bank_name: null, account_number: null, account_type: null, account_holder: null }

// Inherited fields don't count, hence the `Object.create` row.
it.each([
  [null, {}],
  [['工商银行'], {}],
  [{ bank_name: ' 工商银行 ', account_number: 12, account_holder: '  ' }, { bank_name: '工商银行' }],
  [{ account_type: ' basic ' }, { account_type: 'basic' }],
  [{ account_type: 'Basic' }, {}],
  [Object.create({ bank_name: '工商银行' }), {}],
])('takes %o as %o', (answer, found) => expect(normalizeParsedBankAccount(answer)).toEqual({ ...nothing, ...found }))

/*
 * Checks the facts shown for a named user, a nameless one, a messaging app account and nobody.
 */
import { expect, test } from 'vitest'
import { userFacts } from './user-facts.ts'

test.each([
  [{ name: '王芳', email: 'wang@example.com' }, 'owner', ['王芳', 'wang@example.com', '拥有者']],
  [{ name: null, email: 'li@example.com' }, 'member', ['li', 'li@example.com', '成员']],
  [{ name: null, email: 'o6_bm@wechat.placeholder' }, 'viewer', ['微信用户', '微信账号', '查看者']],
  [null, undefined, ['用户', '', '']],
])('%j as %s reads %j', (user, role, facts) => {
  // Object.values follows the order of keys in userFacts, so reordering them there fails this
  // test.
  expect(Object.values(userFacts(user, role ? { role } : null))).toEqual(facts)
})

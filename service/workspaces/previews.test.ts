/*
 * Checks the helpers that suggest values while a form is being filled in: bank names from card
 * numbers, company data from pasted text, and a tax location from a credit code. The first tests
 * call the functions directly, while the last group goes through the API of one shared house and
 * then looks into the audit table. Those checks expect the table to be entirely empty, so a logged
 * action in an earlier test here would break them.
 */
import { describe, expect, it, test } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { previewBankCard } from './bank-cards.ts'
import { readRegistration } from './registration-text.ts'

// The first two numbers differ only in the last digit: the Luhn sum is 60 with the 4 and 56 with
// the 0, so the bank is still named but without confidence. Six leading digits are enough for a
// confident answer.
test.each([
  ['6222 0212 3456 7894', '中国工商银行', true],
  ['6222 0212 3456 7890', '中国工商银行', false],
  ['622202', '中国工商银行', true],
  ['1202021209900123456', null, false],
])('the card %s is of %s', (account, bank, confident) =>
  expect(previewBankCard(account)).toMatchObject({ detected: bank !== null, bank_name: bank, confident }),
)

test('labelled text is read as it stands, and nothing is made up', () => {
  // Mixes full-width and ordinary colons, puts two labels on one line and gives the taxpayer type
  // without a label.
  const text = `名称：杭州云起科技有限公司
统一社会信用代码：91330106MA2B000001
法定代表人: 王芳  注册地址：浙江省杭州市西湖区文三路1号
开户银行：中国工商银行杭州分行
账号：1202021209900123456
一般纳税人`
  // toEqual also fails on an additional field with a value, which toMatchObject would let through.
  expect(readRegistration(text)).toEqual({
    legal_name: '杭州云起科技有限公司',
    unified_social_credit_code: '91330106MA2B000001',
    legal_representative: '王芳',
    registered_address: '浙江省杭州市西湖区文三路1号',
    invoice_bank_name: '中国工商银行杭州分行',
    invoice_bank_account: '1202021209900123456',
    taxpayer_type: '一般纳税人',
  })
  expect(
    readRegistration('名称：云起 统一社会信用代码/纳税人识别号：91330106MA2B000001 E-mail：a@example.com'),
  ).toEqual({
    legal_name: '云起',
    unified_social_credit_code: '91330106MA2B000001',
    contact_email: 'a@example.com',
  })
  expect(readRegistration('今天天气很好')).toEqual({})
})

test('a text full of blanks holds nobody up', () => {
  // A pattern that rescans the blanks from each starting point would need about 19,000 × 19,000 /
  // 2, or 180 million, steps per reading, and there are 200 readings.
  const text = `经营范围：软件${' '.repeat(19_000)}开发；`
  for (let times = 0; times < 200; times += 1) readRegistration(text)
  expect(readRegistration(text).business_scope).toMatch(/开发$/)
})

const house = await openHouse()
const owner = await house.owner()

describe('while somebody types', () => {
  it('the service keeps and logs nothing of it', async () => {
    const code = '91110104MA2B000001'
    const { body } = await house.request('POST /api/workspaces/location-preview', owner, {
      unified_social_credit_code: code.toLowerCase(),
      registered_address: null,
      jurisdiction: 'CN',
    })
    expect(body).toMatchObject({
      valid: true,
      uscc_normalized: code,
      uscc_formatted_address: '北京市',
      policy_jurisdiction_code: 'CN-BJ',
      policy_source: 'uscc',
    })
    const { rows } = await house.superuser.query('select * from audit_logs')
    expect(rows).toEqual([])
  })

  it('a picture needs a model, and says so', async () => {
    const form = new FormData()
    form.set('file', new File([Buffer.from('89504e470d0a1a0a', 'hex')], 'licence.png'))
    // Never sent; it only encodes the form. The body and the content type must come from the same
    // Request, because the header names the boundary used in the body.
    const request = new Request('http://localhost/', { method: 'POST', body: form })
    const type = request.headers.get('content-type') ?? ''
    const answer = await house.request('POST /api/workspaces/smart-fill', owner, await request.text(), {
      'content-type': type,
    })
    expect(answer).toMatchObject({ status: 409, body: { code: 'AI_NOT_AVAILABLE' } })
    expect((await house.superuser.query('select * from audit_logs')).rows).toEqual([])
  })
})

/*
 * Runs the archive import through the HTTP API and follows the imported invoices on into booking,
 * corrections and statistics. One house serves all tests, but each test makes its own company, so
 * the same serial numbers can come again from test to test. Most archives are packed by
 * importFiles and posted by importArchive; invoiceNumbered then reads an invoice back, and bookAll
 * asks for vouchers.
 */
import { strToU8, type Zippable, zipSync } from 'fflate'
import { expect, it } from 'vitest'
import { type Caller, openHouse, voucherOf } from '../../testing/house.ts'
import { digitalNumber, invoiceFile, ownNumber } from '../../testing/invoice-file.ts'

const house = await openHouse()
const path = '/api/business-vat-invoices'

/**
 * The import tells input from output by the company's own tax number and refuses a company that
 * has none, so the number is written straight into the workspace.
 */
async function ownCompany(): Promise<Caller> {
  const company = await house.owner()
  await house.superuser.query('update workspaces set tax_registration_number = $2 where id = $1', [
    company.workspaceId,
    ownNumber,
  ])
  return company
}

/**
 * Gives back the whole answer, since some tests look at the status of a refused archive;
 * importFiles keeps only the body.
 */
async function importArchive(company: Caller, archive: Uint8Array) {
  const form = new FormData()
  form.set('file', new File([new Uint8Array(archive)], '发票.ZIP'))
  return house.request(`POST ${path}/batch-import`, company, form)
}
/**
 * Strings are packed as UTF-8, while byte arrays go in untouched, which is how a file in another
 * encoding gets into an archive.
 */
const importFiles = async (company: Caller, files: Record<string, string | Uint8Array>) => {
  const packed: Zippable = Object.fromEntries(
    Object.entries(files).map(([name, file]) => [name, typeof file === 'string' ? strToU8(file) : file]),
  )
  return (await importArchive(company, zipSync(packed))).body
}
const numbersOf = (invoices: { invoice_number: string }[]) => invoices.map(({ invoice_number }) => invoice_number)

async function invoiceNumbered(company: Caller, number: string) {
  const { body } = await house.request(`GET ${path}?search=${number}`, company)
  return body.items[0]
}

/** Puts other bytes in the place of a text, such as a name in another encoding. */
function patched(archive: Uint8Array, old: string, bytes: Uint8Array): Buffer {
  // A copy, so the caller's archive stays whole.
  const buffer = Buffer.from(archive)
  // A ZIP names each file twice, beside its data and in the directory at the end, so every
  // occurrence is overwritten. It happens in place: the new bytes mustn't be longer than the old
  // text, or they would run over what follows.
  for (let at = buffer.indexOf(old); at >= 0; at = buffer.indexOf(old, at + 1)) buffer.set(bytes, at)
  return buffer
}

it('takes every invoice of an archive once, whatever else lies there, and keeps the files as they came', async () => {
  const company = await ownCompany()
  /** 测试 in GB 18030, as the file says of itself. */
  const [before, after] = invoiceFile(3, {
    texts: {
      'UTF-8': 'GB18030',
      上海纸墨办公用品有限公司: 'A测试B',
      '*纸制品*打印纸': '',
      测试公司: 'Co',
      增值税专用发票: '',
      电子发票: '',
    },
  }).split('测试')
  // Both halves are written as UTF-8, which agrees with GB 18030 only for ASCII. That is why the
  // other Chinese texts were replaced above; one of them would also have split the file at a
  // further place.
  const chinese = Buffer.concat([Buffer.from(`${before}`), Buffer.from('b2e2cad4', 'hex'), Buffer.from(`${after}`)])
  // Covers a path with folders, an ending in capitals, a byte order mark, another encoding, a
  // repeated invoice, a foreign XML file, a PDF and a macOS side file. The last two turn up in
  // none of the three lists.
  const files = {
    '2026/12/1.xml': invoiceFile(1),
    '2.XML': `\uFEFF${invoiceFile(2)}`,
    '3.xml': chinese,
    'again.xml': invoiceFile(1),
    'other.xml': '<a/>',
    '1.pdf': '%PDF',
    '__MACOSX/2026/12/._1.xml': 'x',
  }
  const first = await importFiles(company, files)
  expect(numbersOf(first.success)).toEqual([1, 2, 3].map((serial) => digitalNumber(serial)))
  expect(first.success[2].seller_name).toBe('A测试B')
  expect(numbersOf(first.duplicates)).toEqual([digitalNumber(1)])
  expect(first.failed).toEqual([{ filename: 'other.xml', error: expect.stringMatching(/不是税务机关/) }])
  const second = await importFiles(company, files)
  // Four duplicates, because again.xml counts beside the three invoices now stored.
  expect([second.success.length, second.duplicates.length]).toEqual([0, 4])

  const { attachment_url: url } = await invoiceNumbered(company, digitalNumber(3))
  const { body } = await house.request('POST /api/storage/access-url', company, { url })
  const original = await house.app.request(body.url)
  // Compares bytes, not text: a copy converted to UTF-8 would read the same and still fail here.
  expect(Buffer.from(await original.arrayBuffer()).equals(chinese)).toBe(true)
})

it('lets two import the same archive at once', async () => {
  const company = await ownCompany()
  const files = Object.fromEntries([1, 2, 3, 4, 5].map((serial) => [`${serial}.xml`, invoiceFile(serial)]))
  // Both imports may look up the numbers before either has stored them, so the lookup alone can't
  // keep them apart. Who wins which invoice is open; together they must report each of the five
  // once as stored and once as a duplicate, hence the sorting.
  const answers = await Promise.all([importFiles(company, files), importFiles(company, files)])
  expect(answers.flatMap(({ success }) => numbersOf(success)).sort()).toEqual(
    [1, 2, 3, 4, 5].map((one) => digitalNumber(one)),
  )
  expect(answers.flatMap(({ duplicates }) => duplicates)).toHaveLength(5)
})

it('survives torn and hostile archives, and names files as a Chinese Windows does', async () => {
  const company = await ownCompany()
  // The four bytes take the place of the four letters ABCD and leave ".xml" standing, so all
  // lengths in the archive still hold.
  const torn = patched(
    zipSync({ 'ABCD.xml': strToU8(invoiceFile(1)), '2.xml': strToU8(invoiceFile(2)) }),
    'ABCD.xml',
    Buffer.from('b7a2c6b1', 'hex'),
  )
  // The first entry's header takes 30 bytes and its name 8, so its packed data begins at byte 38.
  // Bytes 40 to 59 therefore spoil the first file alone, and the second must still be imported.
  torn.fill(0xff, 40, 60)
  const { body } = await importArchive(company, torn)
  expect(numbersOf(body.success)).toEqual([digitalNumber(2)])
  expect(body.failed).toEqual([{ filename: '发票.xml', error: expect.stringMatching(/损坏/) }])

  // One file that is too large fails by itself, and its neighbour is stored.
  const large = new Uint8Array(5_000_000)
  const one = await importFiles(company, { '1.xml': large, '3.xml': invoiceFile(3) })
  expect([one.success.length, one.failed[0].error]).toEqual([1, expect.stringMatching(/过大/)])
  // Twenty files of 3,900,000 bytes unpack to 78,000,000. Each is smaller than the one refused
  // above, so it is the sum that gets this archive refused. Zeros pack well, so the upload itself
  // stays small.
  const many = Object.fromEntries(
    Array.from({ length: 20 }, (_, place) => [`${place}.xml`, large.subarray(0, 3_900_000)]),
  )
  const refused: [Uint8Array, RegExp][] = [
    [zipSync(many), /解压后过大/],
    [zipSync({ '1.pdf': strToU8('x') }), /没有 XML 文件/],
    [strToU8('Rar!'), /不是 ZIP/],
  ]
  // These faults concern the archive as a whole, so the answer is a 422 and not a list of failed
  // files.
  for (const [archive, reason] of refused) {
    expect(await importArchive(company, archive)).toMatchObject({
      status: 422,
      body: { message: expect.stringMatching(reason) },
    })
  }
  // This company has no tax number. It is told so even with a torn archive, because the number is
  // looked up before the archive is read.
  const nameless = await house.owner()
  expect((await importArchive(nameless, torn)).body.message).toMatch(/统一社会信用代码/)
})

type Amounts = readonly [string, string, string]
/**
 * Unless told otherwise, the amounts are those of a plain invoiceFile with a minus, so the pair
 * adds up to zero. The remark is what names the blue invoice.
 */
const red = (serial: number, of: number, amounts: Amounts = ['-1000.00', '-130.00', '-1130.00'], year = 26) =>
  invoiceFile(serial, { amounts, remark: `被红冲蓝字数电发票号码：${digitalNumber(of, year)}` })

/**
 * Sends every id the list gives, reversed and red ones too, and leaves it to the server to sort
 * them into success and skipped.
 */
async function bookAll(company: Caller) {
  const { body: list } = await house.request(`GET ${path}`, company)
  const ids = list.items.map(({ id }: { id: string }) => id)
  const { body } = await house.request(`POST ${path}/batch-create-entries`, company, { invoice_ids: ids })
  return body
}

it('finds the blue invoice of a red one, whichever comes first, and books neither where both cancel out', async () => {
  const company = await ownCompany()
  // Here the red invoice stands before its blue one in the same archive; the next two imports
  // bring them in separate archives, again the red one first.
  await importFiles(company, { '1.xml': red(2, 1), '2.xml': invoiceFile(1) })
  await importFiles(company, { '4.xml': red(4, 3) })
  await importFiles(company, { '3.xml': invoiceFile(3) })
  const statuses = async () =>
    Promise.all([1, 2, 3, 4].map(async (serial) => (await invoiceNumbered(company, digitalNumber(serial))).status))
  // Only the blue invoices, 1 and 3, change their status; the red ones stay normal and yet are
  // skipped in booking.
  expect(await statuses()).toEqual(['reversed', 'normal', 'reversed', 'normal'])
  const { success, skipped } = await bookAll(company)
  expect([success.length, skipped.length]).toEqual([0, 4])
})

// The typed total is ten times too high, so the red invoice of -1130.00 doesn't cancel it and the
// status stays normal. After the correction only the totals agree: the typed invoice has 1130 and
// no tax, the red one -1000 and -130. That is enough to reverse it.
it('reverses an old invoice that somebody has typed, also once its amount is put right', async () => {
  const company = await ownCompany()
  const old = (total: string) => ({ amount_excl_tax: total, tax_amount: '0', amount_incl_tax: total })
  const { body: typed } = await house.request(`POST ${path}`, company, {
    direction: 'input',
    invoice_type: 'vat_common',
    invoice_format: 'legacy',
    invoice_code: '033002600104',
    invoice_number: '12345678',
    issue_date: '2026-11-09',
    buyer_name: '测试公司',
    seller_name: '上海纸墨办公用品有限公司',
    tax_rate: '0',
    ...old('11300'),
  })
  const remark = '对应正数发票代码:033002600104号码:12345678'
  await importFiles(company, { '1.xml': invoiceFile(1, { amounts: ['-1000.00', '-130.00', '-1130.00'], remark }) })
  const find = async () => (await house.request(`GET ${path}?search=033002600104-12345678`, company)).body.items[0]
  expect((await find()).status).toBe('normal')
  await house.request(`PUT ${path}/${typed.id}`, company, old('1130'))
  expect((await find()).status).toBe('reversed')
})

// The red invoice takes back only 113.00 of 1130.00, so nothing cancels out and both are booked.
// It lies first in the archive but gets voucher 0002, which shows that the blue one was booked
// before it.
it('books a red invoice on the other sides, after its blue one', async () => {
  const company = await ownCompany()
  await importFiles(company, { '1.xml': red(2, 1, ['-100.00', '-13.00', '-113.00']), '2.xml': invoiceFile(1) })
  const { success } = await bookAll(company)
  expect(success).toHaveLength(2)
  const { linked_entries, status } = await invoiceNumbered(company, digitalNumber(2))
  expect(status).toBe('normal')
  const { body } = await house.request(`GET /api/journal-entries/${linked_entries[0].entry_id}`, company)
  expect(body.lines.map((line: { debit_amount: string }) => line.debit_amount)).toEqual(['0.00', '113.00'])
  expect(body.entry_number).toBe('记-202612-0002')
  expect((await invoiceNumbered(company, digitalNumber(1))).reversed_by_number).toBe(body.entry_number)
})

// Neither blue invoice is in the ledger. Booking in bulk skips both red ones; booked singly, the
// one whose blue invoice is of the same year passes with 200, while the one pointing to another
// year is refused with 409.
it('leaves red invoices to a person where the blue one is missing or of another year', async () => {
  const company = await ownCompany()
  await importFiles(company, { '1.xml': red(2, 1), '2.xml': red(4, 3, undefined, 25) })
  expect((await bookAll(company)).skipped).toHaveLength(2)
  const bookAlone = async (serial: number) => {
    const { id } = await invoiceNumbered(company, digitalNumber(serial))
    return (await house.request(`POST ${path}/${id}/create-entry`, company)).status
  }
  expect([await bookAlone(2), await bookAlone(4)]).toEqual([200, 409])
})

// The second file 1.xml has a known number but a total of 113.00, so the duplicate's reason names
// both sums. A day in the future is refused on both ways in: as a failed file in an import, and as
// a 422 on the field in a correction.
it('tells of typing errors that a file shows, and takes no day that can’t be', async () => {
  const company = await ownCompany()
  await importFiles(company, { '1.xml': invoiceFile(1) })
  const { duplicates, failed } = await importFiles(company, {
    '1.xml': invoiceFile(1, { amounts: ['100.00', '13.00', '113.00'] }),
    '2.xml': invoiceFile(2, { year: 62 }),
  })
  expect(duplicates[0].reason).toMatch(/价税合计是 ¥1,130\.00，文件中是 ¥113\.00/)
  expect(failed[0].error).toMatch(/不能晚于今天/)
  const { id } = await invoiceNumbered(company, digitalNumber(1))
  const late = await house.request(`PUT ${path}/${id}`, company, { issue_date: '2062-12-18' })
  expect(late).toMatchObject({ status: 422, body: { issues: [{ path: 'issue_date' }] } })
})

it('adds up what came in, with reversed invoices and red ones cancelling out', async () => {
  const company = await ownCompany()
  // A second line for the same invoice. It replaces the closing tag, so it has to end with that
  // tag itself. With 400 at 6 % it leaves 600 at 13 %: 78 and 24 make the tax of 102.
  const twoRates =
    '<IssuItemInformation><Amount>400</Amount><TaxRate>0.06</TaxRate><ComTaxAm>24</ComTaxAm></IssuItemInformation></EInvoiceData>'
  await importFiles(company, {
    '1.xml': invoiceFile(1),
    '2.xml': red(2, 1),
    '3.xml': invoiceFile(3, { amounts: ['1000.00', '102.00', '1102.00'], texts: { '</EInvoiceData>': twoRates } }),
    '4.xml': invoiceFile(4, { year: 25 }),
    '5.xml': invoiceFile(5),
  })
  // Set in the table directly; the void invoice must be missing from every figure below.
  await house.superuser.query(`update business_vat_invoices set status = 'void' where invoice_number = $1`, [
    digitalNumber(5),
  ])
  const { id, tax_rates } = await invoiceNumbered(company, digitalNumber(3))
  expect(tax_rates).toEqual(['13.00', '6.00'])
  // Whoever corrects a name leaves the amounts as they are.
  await house.request(`PUT ${path}/${id}`, company, { buyer_name: '测试有限公司' })
  const { body } = await house.request(`GET ${path}/statistics`, company)
  // Invoices 1 and 2 cancel out but are still counted, which makes four with 3 and 4. The net is
  // 1000 + 1000, the tax 102 + 130.
  const input = { count: 4, total_excl_tax: '2000.00', total_tax: '232.00', total_incl_tax: '2232.00' }
  // The rates show that correcting the name has kept the split of invoice 3. At 13 % stand 1000 -
  // 1000 + 600 + 1000 = 1600, at 6 % its other 400. The trend leaves out the invoice of 2025,
  // though the summary includes it.
  expect(body).toEqual({
    summary: { input },
    trend: [{ month: '2026-12', direction: 'input', total_incl_tax: '1102.00', total_tax: '102.00' }],
    tax_rate_distribution: [
      { tax_rate: '13', count: 4, total_excl_tax: '1600.00', total_tax: '208.00' },
      { tax_rate: '6', count: 1, total_excl_tax: '400.00', total_tax: '24.00' },
    ],
  })
  const { body: earlier } = await house.request(`GET ${path}/statistics?date_to=2025-12-31`, company)
  expect(earlier.trend).toEqual([
    { month: '2025-12', direction: 'input', total_incl_tax: '1130.00', total_tax: '130.00' },
  ])
  // With nothing to count, the summary has no direction at all, not one with zeros.
  const { body: none } = await house.request(`GET ${path}/statistics?date_to=2024-12-31`, company)
  expect(none).toEqual({ summary: {}, trend: [], tax_rate_distribution: [] })
})

// The link runs both ways. A voucher recorded in booked_invoices under number 1 makes the bulk
// booking skip that invoice and name the voucher; booking invoice 2 in turn leaves a row with its
// number there.
it('knows what the assistant has booked by its number, and tells the assistant what it books', async () => {
  const company = await ownCompany()
  const paper = await house.upload(company, '发票.pdf', '%PDF-1.7')
  const content = await voucherOf(house, company, [
    ['5602', '1130', ''],
    ['2202', '', '1130'],
  ])
  const { body: entry } = await house.request('POST /api/journal-entries', company, {
    ...content,
    attachment_urls: [paper.url],
  })
  await house.superuser.query(
    'insert into booked_invoices (workspace_id, entry_id, address, invoice_number) values ($1, $2, $3, $4)',
    [company.workspaceId, entry.id, paper.url, digitalNumber(1)],
  )
  await importFiles(company, { '1.xml': invoiceFile(1), '2.xml': invoiceFile(2) })
  const { success, skipped } = await bookAll(company)
  expect(success).toHaveLength(1)
  expect(skipped).toEqual([{ invoice_id: expect.any(String), reason: expect.stringContaining(entry.entry_number) }])
  const { rows } = await house.superuser.query('select invoice_number from booked_invoices where entry_id <> $1', [
    entry.id,
  ])
  expect(rows).toContainEqual({ invoice_number: digitalNumber(2) })
})

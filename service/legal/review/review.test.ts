/*
 * Drives contract reviews over the HTTP routes, from the upload of a file to the stored result.
 * One house and its owner serve all the tests, so reviews from earlier tests are still there when
 * later ones run. Submitting only queues the work: a review stays pending until a test itself runs
 * the jobs that are due. A shared helper takes these steps in order and hands back the record as
 * it then stands.
 */
import { writeFileSync } from 'node:fs'
import sharp from 'sharp'
import { expect, it } from 'vitest'
import type { ContractReview } from '#domain/legal/review/records.ts'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { readWhole } from '../../file-formats/index.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { temporaryFolder } from '../../testing/temporary-folder.ts'
import { reviewContract } from './jobs.ts'
import { type ContractFormat, contractFile, contractTexts } from './samples/files.ts'

const house = await openHouse()
const owner = await house.owner()
const { request } = house
const folder = temporaryFolder('reviews')

/**
 * The upload answers with a URL, and the chat request names the file by it. As `more` is spread
 * last, a test can add fields or replace the question.
 */
const submit = async (caller: Caller, file: File, more: object = {}) => {
  const form = new FormData()
  form.set('file', file)
  const { url } = (await request('POST /api/storage/upload', caller, form)).body
  const question = { question: '请审查这份合同', module: 'contract_review', attachment_urls: [url], ...more }
  return request('POST /api/agent/chat', caller, question)
}
/**
 * Gives the whole response, because refusals are told by the status and results by the body.
 */
const read = async (caller: Caller, id: string) => request(`GET /api/contract-reviews/${id}`, caller)

async function review(
  text: string,
  format: ContractFormat,
  more: object = {},
  caller = owner,
): Promise<ContractReview> {
  const { body } = await submit(caller, await contractFile(text, format), more)
  // Has to be read before the jobs run, to show that submitting doesn't wait for the judging. A
  // review that fails later is returned all the same, for the caller to check.
  expect((await read(caller, body.review_id)).body.status).toBe('pending')
  await runJobsDue(house.service, [reviewContract])
  return (await read(caller, body.review_id)).body
}

/**
 * Text taken from a file may break lines elsewhere than the sample does, so quotes are compared
 * without whitespace.
 */
const squeezed = (text: string) => text.replace(/\s/g, '')
/**
 * The holes pass over the third and fourth samples.
 */
const [purchase = '', lease = '', , , labor = ''] = contractTexts

it('reviews ten contracts in ten ways, and quotes only what stands in their files', async () => {
  const formats = ['pdf', 'docx', 'txt'] as const
  const reviews = new Set<string>()
  for (const [index, text] of contractTexts.entries()) {
    // Formats take turns: index 0 is a PDF, 1 a DOCX, 2 a TXT and 3 a PDF again.
    const format = formats[index % 3] ?? 'pdf'
    const found = await review(text, format, { review_perspective: 'neutral' })
    const path = `${folder.path}/${index}`
    const file = await contractFile(text, format)
    writeFileSync(path, await file.bytes())
    // The words to compare with are read back from the file itself, not taken from the sample.
    const document = await readWhole(path, file.type, {})
    const words = squeezed(
      'pages' in document ? document.pages.map((page) => 'text' in page && page.text).join('') : '',
    )
    expect(found).toMatchObject({ status: 'done', provider: '内置审查规则' })
    expect(found.summary).toContain('没有使用 AI 模型')
    // At least two items must not be green. The text goes along as the message, so a failure shows
    // which contract it was.
    expect(found.risk_items.filter(({ level }) => level !== 'green').length, text).toBeGreaterThan(1)
    // Rules judge a rewritten sentence, with 30日 for 三十日, say. Quoting that form instead of the
    // contract's own words would fail here.
    for (const { content } of found.risk_items) expect(words).toContain(squeezed(content))
    reviews.add(JSON.stringify([found.contract_type, found.risk_items, found.missing_clauses]))
  }
  // A set drops equal strings, so two contracts with the same type, risks and gaps would leave
  // fewer than ten.
  expect(reviews.size).toBe(10)
})

it('reads from the chosen side, by the chosen points', async () => {
  // Where one place has several items, the level of the last one stays.
  const levels = async (review_perspective: string) =>
    Object.fromEntries(
      (await review(purchase, 'docx', { review_perspective })).risk_items.map(({ place, level }) => [place, level]),
    )
  // The same three clauses are risks for one side and green for the other, so the level depends on
  // the perspective and not on the wording alone.
  expect(await levels('party_a')).toMatchObject({ 第四条: 'red', 第五条: 'red', 第三条: 'yellow' })
  expect(await levels('party_b')).toMatchObject({ 第四条: 'green', 第五条: 'green', 第三条: 'green' })

  const plain = await review(purchase, 'docx')
  const wished = await review(purchase, 'docx', { playbook_id: 'buying', review_custom_prompt: '重点关注保密' })
  const lacks = ({ missing_clauses }: ContractReview) => missing_clauses.map(({ clause_type }) => clause_type)
  // Without a playbook or a wish the missing clause isn't reported; with both it comes first and
  // weighs high.
  expect(lacks(plain)).not.toContain('confidentiality')
  // Each point named in the prompt is answered, either with its place or with the news that it
  // wasn't found.
  expect((await review(lease, 'docx', { review_custom_prompt: '重点关注押金和转租' })).summary).toContain(
    '“押金”见第四条；没有找到“转租”',
  )
  expect(wished.missing_clauses[0]).toMatchObject({ clause_type: 'confidentiality', importance: 'high' })
})

it('finds what stands on the last page of a long contract', async () => {
  const filler = Array.from(
    { length: 900 },
    (_, index) => `${index + 1}.1 双方应当按照附件所列清单逐项核对并签字，清单一式两份，各执一份，具有同等效力。`,
  )
  const long = `长期供货合同\n第一条 标的\n${filler.join('\n')}\n第二条 付款\n验收后九十日内付款。\n第三条 争议\n争议提交仲裁解决。`
  expect(long.length).toBeGreaterThan(40_000)
  const { risk_items, missing_clauses } = await review(long, 'pdf')
  // Both clauses stand after the 900 lines of filler. They come first only if the text is read to
  // its end and the filler raises no risk before them.
  expect(risk_items.slice(0, 2).map(({ place }) => place)).toEqual(['第二条', '第三条'])
  expect(missing_clauses.map(({ clause_type }) => clause_type)).not.toContain('governing_law')
})

it('says in a sentence why it can’t review a scan without a model, or what is no contract', async () => {
  // A plain red picture holds no words to extract.
  const scan = await sharp({ create: { width: 80, height: 40, channels: 3, background: 'red' } })
    .png()
    .toBuffer()
  const { body } = await submit(owner, new File([new Uint8Array(scan)], '扫描件.png', { type: 'image/png' }))
  await runJobsDue(house.service, [reviewContract])
  expect((await read(owner, body.review_id)).body).toMatchObject({
    status: 'failed',
    error_msg: expect.stringMatching(/AI 模型.*上传文字版/),
  })
  // Minutes of a meeting are accepted and go pending like a contract; the refusal comes from the
  // job. A request without a file is refused at once.
  expect(await review('会议纪要\n大家讨论了春游。', 'txt')).toMatchObject({ status: 'failed', risk_items: [] })
  expect(await request('POST /api/agent/chat', owner, { question: '审查', module: 'contract_review' })).toMatchObject({
    status: 422,
    body: { message: '请先上传合同文件' },
  })
})

it('is submitted once and confirmed once, with the levels that people have set', async () => {
  const key = { idempotency_key: crypto.randomUUID() }
  const file = await contractFile(lease, 'docx')
  // Six submissions at the same time, each with its own upload, share one key and must end in one
  // review.
  const sent = await Promise.all(Array.from({ length: 6 }, () => submit(owner, file, key)))
  expect(new Set(sent.map(({ body }) => body.review_id)).size).toBe(1)
  await runJobsDue(house.service, [reviewContract])
  const id = sent[0]?.body.review_id
  const { risk_items, risk_count }: ContractReview = (await read(owner, id)).body
  // Takes the last item of its kind, so that an override applied to the first match instead of the
  // index would show.
  const index = risk_items.findLastIndex(({ clause_type }) => clause_type === 'termination')
  const override = { index, clause_type: 'termination', original_level: 'red', new_level: 'green' }
  const answers = await Promise.all(
    Array.from({ length: 6 }, () =>
      request(`POST /api/contract-reviews/${id}/confirm`, owner, { overrides: [override] }),
    ),
  )
  // One confirmation wins, and the other five find the review already confirmed.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409, 409, 409, 409, 409])
  const confirmed: ContractReview = (await read(owner, id)).body
  expect(confirmed.risk_items.map(({ level }) => level)).toEqual(
    risk_items.map(({ level }, place) => (place === index ? 'green' : level)),
  )
  // The count falls by exactly one because the chosen item wasn't green before.
  expect(confirmed).toMatchObject({ confirmed_at: expect.any(String), risk_count: (risk_count ?? 0) - 1 })

  const question = { question: '押金能退吗？第四条怎么改？', module: 'contract_review', review_id: id }
  expect((await request('POST /api/agent/chat', owner, question)).body.answer).toContain('押金不予退还')
  expect((await read(owner, id)).body.conversation_history).toMatchObject([
    { role: 'user', content: question.question },
    { role: 'assistant', content: expect.stringContaining('第四条') },
  ])
  expect((await request(`DELETE /api/contract-reviews/${id}`, owner)).status).toBe(200)
  // After the deletion even the owner gets the answer for a record that doesn't exist.
  expect((await read(owner, id)).status).toBe(404)
})

it('opens a labour contract only for those who may see wages', async () => {
  const member = await house.memberOf(owner.workspaceId, 'member')
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  const count = async (caller: Caller) => (await request('GET /api/contract-reviews', caller)).body.total
  // Earlier tests have left reviews in the house, so the total is compared with itself and not
  // with a fixed number.
  const before = await count(viewer)
  const { id } = await review(labor, 'docx')
  // Not 403: the viewer isn't told that such a review exists, and the total doesn't give it away
  // either.
  expect((await read(viewer, id)).status).toBe(404)
  expect(await count(viewer)).toBe(before)
  expect((await read(owner, id)).body.contract_type).toBe('labor')

  const own = await review(purchase, 'txt', {}, member)
  // Reading and deciding are separate rights: the viewer sees this review but can't confirm it,
  // while the member who submitted it can.
  expect((await read(viewer, own.id)).body).toMatchObject({ id: own.id, can_decide: false })
  expect((await request(`POST /api/contract-reviews/${own.id}/confirm`, viewer, {})).status).toBe(403)
  expect((await request(`POST /api/contract-reviews/${own.id}/confirm`, member, {})).status).toBe(200)
  expect(
    (await request('GET /api/contract-reviews', await house.memberOf(owner.workspaceId, 'tax_specialist'))).status,
  ).toBe(403)
})

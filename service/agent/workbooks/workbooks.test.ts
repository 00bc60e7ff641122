/*
 * Runs a workbook through the whole service: upload, a chat with a scripted model, confirmed
 * plans, and then the files on disk. The workbook is built by hand from XML parts, so that each
 * part can be compared as text before and after. The model's replies are queued in script in the
 * order in which they will be asked for, and asked holds what the model was told. The three
 * versions depend on each other, so the steps must run in this order.
 */
import { readFile } from 'node:fs/promises'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { expect, it } from 'vitest'
import { findFile, pathOf } from '../../core/files/files.ts'
import { openHouse } from '../../testing/house.ts'
import { calls, says, scriptedModel } from '../../testing/scripted-model.ts'

const { script, asked, settings } = await scriptedModel()
const house = await openHouse(settings)
const owner = await house.owner()

const relations = (body: string) =>
  `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${body}</Relationships>`
const main = 'xmlns:x="http://schemas.openxmlformats.org/spreadsheetml/2006/main"'
const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
/**
 * This is no valid chart and nothing refers to it. A writer that parsed and rebuilt parts it
 * doesn't change would be caught by the literal comparison below.
 */
const chart = '<anything>else</anything>'

/** As other programs write them: with a prefix, and without places where they follow from the order. */
const workbook = zipSync({
  '[Content_Types].xml': strToU8(
    `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
      <Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
      <Default Extension="xml" ContentType="application/xml"/>
      <Override PartName="/xl/workbook.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/>
    </Types>`,
  ),
  '_rels/.rels': strToU8(relations(`<Relationship Id="r1" Type="${office}/officeDocument" Target="xl/workbook.xml"/>`)),
  'xl/workbook.xml': strToU8(
    `<x:workbook ${main} xmlns:r="${office}"><x:sheets><x:sheet name="台账" sheetId="1" r:id="r1"/></x:sheets></x:workbook>`,
  ),
  'xl/_rels/workbook.xml.rels': strToU8(
    relations(`<Relationship Id="r1" Type="${office}/worksheet" Target="/xl/worksheets/one.xml"/>`),
  ),
  'xl/styles.xml': strToU8(
    `<x:styleSheet ${main}><x:numFmts><x:numFmt numFmtId="164" formatCode="yyyy&quot;年&quot;m&quot;月&quot;"/></x:numFmts>
      <x:cellXfs><x:xf numFmtId="0"/><x:xf numFmtId="164"/></x:cellXfs></x:styleSheet>`,
  ),
  'xl/worksheets/one.xml': strToU8(
    `<x:worksheet ${main}><x:sheetData><x:row spans="1:3"><x:c s="1"><x:v>46082</x:v></x:c><x:c r="C1"><x:v>19.989999999999998</x:v></x:c></x:row><x:row r="2"/><x:row r="4"><x:c r="C4"><x:f>SUM(C1:C3)</x:f><x:v>19.99</x:v></x:c></x:row></x:sheetData><x:mergeCells><x:mergeCell ref="A6:B6"/></x:mergeCells></x:worksheet>`,
  ),
  'xl/charts/chart1.xml': strToU8(chart),
})

/**
 * Reads the stored file itself and unpacks it to text by part name, so the expectations see the
 * exact XML.
 */
const partsOf = async (address: string): Promise<Record<string, string>> => {
  const file = await house.database.transact(owner, (db) => findFile(db, address))
  if (!file) throw new Error('there is no such file')
  const parts = unzipSync(await readFile(pathOf(house.service.settings, file)))
  return Object.fromEntries(Object.entries(parts).map(([name, part]) => [name, strFromU8(part)]))
}

it('makes new versions of a workbook in which nothing else has changed', async () => {
  const form = new FormData()
  form.set('file', new File([workbook], '台账.xlsx'))
  const { url } = (await house.request('POST /api/storage/upload', owner, form)).body
  const change = (...changes: [cell: string, value: unknown][]) =>
    calls('update_workbook_cells', { changes: changes.map(([cell, value]) => ({ sheet: '台账', cell, value })) })
  // Empty for the first question. Later ones send the ids that came back, and so find the uploaded
  // workbook without attaching it again.
  let conversation = {}
  const ask = async (question: string, more: object = {}) => {
    // Emptied in place, as the scripted model goes on with the same array. Places in it then count
    // from the current question.
    asked.length = 0
    const { body } = await house.request('POST /api/agent/chat', owner, { question, ...conversation, ...more })
    conversation = { session_id: body.session_id, chat_id: body.chat_id }
    return body
  }
  const confirm = async (plan: { id: string }) =>
    (await house.request(`POST /api/agent/action-plans/${plan.id}/confirm`, owner)).body.action_plan

  // Changes to a formula (C4) and to the covered half of the merged A6:B6 (B6) are expected to be
  // turned down, and the model goes on with its next reply.
  script.push(calls('read_workbook_cells', {}), change(['C4', 1]), change(['B6', 1]))
  script.push(change(['A1', '2026-04-01'], ['B1', 'a<b'], ['B2', 5], ['C7', null]), says('请确认。'))
  const first = await ask('把台账改一下', { attachment_urls: [url] })
  // The result of a call is the last message of the request after it: place 1 shows what reading
  // gave, places 2 and 3 the two objections.
  const told = (place: number) => asked[place]?.messages.at(-1)?.content
  // 46082 is shown as a date because its cell has style 1, whose format is a date.
  // 19.989999999999998 is shown rounded. A1 has no place in the XML and gets it from the order.
  expect(told(1)).toContain('A1=2026-03-01 | C1=19.99\\nC4=19.99（公式）')
  expect(told(2)).toContain('C4 是公式')
  expect(told(3)).toContain('B6 是合并单元格的一部分')
  expect(first.action_plan.preview_payload.summary).toContain('台账 A1：内容：2026-03-01 → 2026-04-01')
  const second = await confirm(first.action_plan)
  // The upload is version 1. The four cells are A1, B1, B2 and C7; the changes that were turned
  // down don't count.
  expect(second.output_payload).toMatchObject({ fileName: '台账.xlsx', version: 2, changedCells: 4 })

  // A number that comes as text stays one: no sum would count it else.
  script.push(change(['C1', '7\u200b']), says('请确认。'))
  // Nothing is attached here, and the change must build on version 2: a result of 2 would mean
  // that it started from the upload again.
  const third = await confirm((await ask('C1 改成 7')).action_plan)
  expect(third.output_payload.version).toBe(3)

  const [old, next, last] = [
    await partsOf(url),
    await partsOf(second.output_payload.downloadUrl),
    await partsOf(third.output_payload.downloadUrl),
  ]
  // The upload still has its old date, so a new version is a file of its own.
  expect(old['xl/worksheets/one.xml']).toContain('46082')
  expect(next['xl/charts/chart1.xml']).toBe(chart)
  expect(next['xl/styles.xml']).toBe(old['xl/styles.xml'])
  // The stored result of the formula is dropped below, so the program that opens the workbook has
  // to be told to calculate everything anew.
  expect(next['xl/workbook.xml']).toContain('</x:sheets><x:calcPr fullCalcOnLoad="1"/>')
  const text = (words: string) => `t="inlineStr"><x:is><x:t xml:space="preserve">${words}</x:t></x:is></x:c>`
  // 46113 is 31 days after 46082, so 2026-04-01, and A1 keeps its style. B1 goes between its
  // neighbours with its "<" escaped, C1 keeps all its digits, and C4 keeps its formula but not its
  // value. Emptying C7 makes row 7 with a cell that has no value.
  expect(next['xl/worksheets/one.xml']).toContain(
    `<x:row><x:c r="A1" s="1"><x:v>46113</x:v></x:c><x:c r="B1" ${text('a&#60;b')}<x:c r="C1"><x:v>19.989999999999998</x:v></x:c></x:row>` +
      '<x:row r="2"><x:c r="B2"><x:v>5</x:v></x:c></x:row>' +
      '<x:row r="4"><x:c r="C4"><x:f>SUM(C1:C3)</x:f></x:c></x:row><x:row r="7"><x:c r="C7"/></x:row>',
  )
  // Put the old number of C1 aside and versions 2 and 3 have the same sheet, which also shows that
  // the invisible character after the 7 is gone.
  expect(last['xl/worksheets/one.xml']).toBe(
    next['xl/worksheets/one.xml']?.replace('<x:v>19.989999999999998</x:v>', '<x:v>7</x:v>'),
  )
})

/*
 * Reads cells of an Excel workbook from a conversation and produces changed copies of it. Slow
 * file work happens in `prepare`, outside any open transaction, and its result reaches `read` or
 * `preview` as `prepared`. For a change, the new file is already stored when the plan is proposed;
 * `preview` turns it into a payload of addresses and old values, and `card` and `apply` work from
 * that payload alone.
 */
import { z } from 'zod'
import { addressOf, pathOf, usableFile } from '../../core/files/files.ts'
import { storeFile } from '../../core/files/store-file.ts'
import { receiveContent } from '../../core/http/receive-form.ts'
import { changeCells, readCells } from '../../file-formats/index.ts'
import { keepWithQuestion } from '../conversations/attachments.ts'
import { type AgentTool, type Preparing, tool } from '../tool.ts'
import { updatePlan, workbookNamed } from './versions.ts'

const shownRows = 200
/**
 * The schema turns away a list of 201 changes as well as an empty one.
 */
const mostCells = 200

const FileName = z.string().max(500).optional().describe('文件名；不给时为最后发来的工作簿')
const Cell = z
  .string()
  .trim()
  .toUpperCase()
  .regex(/^[A-Z]{1,3}[1-9]\d{0,6}$/, '单元格请写成 B5 这样')

/** 27 is AA. */
const lettersOf = (column: number): string =>
  column > 26
    ? lettersOf(Math.floor((column - 1) / 26)) + lettersOf(((column - 1) % 26) + 1)
    : String.fromCharCode(64 + column)

const whoseIs = ({ userId, member, signal }: Preparing) => ({ userId, workspaceId: member.workspaceId, signal })

const readOnes = tool({
  name: 'read_workbook_cells',
  title: '读取工作簿单元格',
  description: `读取对话中一份 Excel 工作簿最新版本的单元格和它们的位置，一次 ${shownRows} 行。修改之前先用它确认位置。`,
  permission: 'ai:use',
  risk: 'read',
  input: z.object({
    file: FileName,
    sheet: z.string().optional(),
    from_row: z.number().int().min(1).default(1),
  }),
  prepare: async ({ input, ...preparing }) => {
    const { service, transact } = preparing
    // The transaction covers the lookup only and has ended before the cells are read.
    const { file, version } = await transact((db) => workbookNamed(db, preparing, input.file))
    const wanted = { sheet: input.sheet, first: input.from_row, most: shownRows }
    return { sheets: await readCells(pathOf(service.settings, file), wanted, whoseIs(preparing)), file, version }
  },
  read: async ({ prepared: { sheets, file, version } }) => {
    // Positions are printed in the form that `Cell` accepts, so they can be passed back as they
    // are: column 52 gives floor(51 / 26) = 1 and 51 % 26 + 1 = 26, so row 5 there reads AZ5.
    const lines = sheets.flatMap(({ name, rows, next }) => [
      `【${name}】`,
      ...rows.map(({ number, cells }) =>
        cells
          .map(({ column, text, hasFormula }) => `${lettersOf(column)}${number}=${text}${hasFormula ? '（公式）' : ''}`)
          .join(' | '),
      ),
      ...(next ? [`（还有更多，从第 ${next} 行继续）`] : []),
    ])
    const text = [`${file.title}，版本 ${version}`, ...lines].join('\n')
    return { data: text, text }
  },
})

const Change = z.object({
  sheet: z.string().min(1).max(100),
  cell: Cell,
  value: z
    .union([z.number(), z.string().max(2000)])
    .nullable()
    .describe('金额和数量用数字；日期写成 2026-03-01；null 为清空'),
})

/**
 * All that `card` and `apply` get to see; anything else known in `prepare` is gone by then.
 */
const Payload = z.object({
  run_id: z.string(),
  file_url: z.string(),
  new_file_url: z.string(),
  version: z.number(),
  changes: z.array(Change.extend({ before: z.string() })),
})

const updateCells = tool({
  name: updatePlan,
  title: '修改工作簿',
  description:
    '为对话中一份 Excel 工作簿生成新版本，只改给出的单元格，公式、格式和其他内容都保留，原文件也保留。先用 read_workbook_cells 确认位置。用户确认后才给出新版本。',
  permission: 'ai:use',
  risk: 'write',
  plan: updatePlan,
  input: z.object({ file: FileName, changes: z.array(Change).min(1).max(mostCells) }),
  payload: Payload,
  /** The new version is made at once, and given to nobody before somebody confirms it. */
  prepare: async ({ input, ...preparing }) => {
    const { service, transact, member, userId, now } = preparing
    const { file, version } = await transact((db) => workbookNamed(db, preparing, input.file))
    const path = pathOf(service.settings, file)
    // `before` is matched to the changes by position later on, so both lists must keep the same
    // order.
    const { before, content } = await changeCells(path, input.changes, whoseIs(preparing))
    const received = await receiveContent(service.settings, file.title, content)
    const owner = { workspaceId: member.workspaceId, createdBy: userId }
    const made = await storeFile(transact, service.settings, { ...owner, title: file.title, received }, now)
    return { before, file, made, version: version + 1 }
  },
  // The subject is the old file's address, not the new one's: two proposals that both start from
  // version 3 would both make version 4, so the newer voids the older.
  preview: async ({ run, input: { changes }, prepared: { before, file, made, version } }) => ({
    input: {
      run_id: run?.id ?? '',
      file_url: addressOf(file),
      new_file_url: addressOf(made),
      version,
      changes: changes.map((change, place) => ({ ...change, before: before[place] ?? '' })),
    },
    subjects: [`workbook ${addressOf(file)}`],
  }),
  // Built from the payload and the stored title, without the time, so that asking again gives the
  // same card. A value of 0 is shown as 0, while null and empty text are shown as 空.
  card: async ({ db, member, userId, input: { file_url, new_file_url, version, changes } }) => {
    const reader = { user: { id: userId }, member }
    const { title } = await usableFile(db, reader, file_url)
    await usableFile(db, reader, new_file_url)
    return {
      title: `修改工作簿“${title}”的 ${changes.length} 个单元格，生成版本 ${version}；原文件保留`,
      fields: [
        {
          label: '单元格',
          entries: changes.map(({ sheet, cell, before, value }) => ({
            title: `${sheet} ${cell}`,
            fields: [{ label: '内容', before: before || '空', value: String(value ?? '') || '空' }],
          })),
        },
      ],
    }
  },
  // No cell is written here: the finished file is only attached to the question that asked for it,
  // within the transaction at hand.
  apply: async ({ db, member, userId, input: { run_id, new_file_url, version, changes } }) => {
    const { title } = await usableFile(db, { user: { id: userId }, member }, new_file_url)
    await keepWithQuestion(db, member.workspaceId, run_id, new_file_url)
    return { fileName: title, version, changedCells: changes.length, downloadUrl: new_file_url }
  },
})

/**
 * Names must differ from those of other areas, since `toolboxOf` keeps only the last tool of a
 * name.
 */
export const workbookTools: AgentTool[] = [readOnes, updateCells]

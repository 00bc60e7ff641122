/*
 * Offers an agent the tax workpapers of Hong Kong and Macau: for either place toolsFor builds a
 * query, a creation, a change and a review out of one Place. They work through workpapersOf(kind),
 * which decides on jurisdiction, status and reviewer. A change and a review read the workpaper
 * again in preview, card and apply, so each step meets the status of its own moment. Figures
 * travel as typed texts: toFigures checks them and gives them the shape of a row, and typedOf
 * turns a row back into such texts.
 */
import { z } from 'zod'
import { formatFigure, toCents } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import { hkProfitsTaxWorkpapersApi } from '#domain/tax/workpapers/api.ts'
import { HkFigures, HkWorkpaperForm, MoFigures, MoWorkpaperForm } from '#domain/tax/workpapers/inputs.ts'
import { TwoTierElections, type WorkpaperKind, WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'
import { missingForReview } from '#domain/tax/workpapers/readiness.ts'
import { type AgentTool, changesOf, fieldsOf, newestShown, tool, type Words } from '../../agent/index.ts'
import { check } from '../../core/http/input.ts'
import { evidenceOf, type Figures, hkFigures, moFigures, type WorkpaperRow, workpapersOf } from './workpapers.ts'

/** Both places have the same tools for figures of their own. */
interface Place<Shape extends z.core.$ZodShape> {
  /**
   * Goes into the names of tools and of plans alike: "hk_workpapers" gives "hk_workpapers.query"
   * and "create_hk_workpapers".
   */
  prefix: string
  kind: WorkpaperKind
  /** "香港利得税工作底稿" */
  what: string
  typed: z.ZodObject<Shape>
  /**
   * Labels by field name; a pair adds the function that turns the typed text into what the card
   * shows.
   */
  words: Words<Record<string, string>>
  /** As the page's form checks and completes it. */
  toFigures: (typed: object) => Figures
  /**
   * The way back from toFigures, under the names that the input uses, so that an update can lay
   * its changes over the stored values.
   */
  typedOf: (row: WorkpaperRow) => Record<string, string>
}

/**
 * The list reads one row more than it is asked for, so 21 rows here mean that older workpapers
 * were left out.
 */
const shown = 20
const { list, create } = hkProfitsTaxWorkpapersApi

/**
 * Amounts pass through cents before they are shown, so a typed and a stored spelling of the same
 * amount read alike on a card.
 */
const amountWords = (kind: WorkpaperKind): Words<Record<string, string>> =>
  Object.fromEntries(
    WorkpaperKinds[kind].amounts.map(({ value, label }) => [
      value,
      [label, (typed: string) => formatFigure(toCents(typed))] as const,
    ]),
  )

const textsOf = (typed: object): Record<string, string> =>
  Object.fromEntries(Object.entries(typed).map(([name, text]) => [name, String(text)]))

function toolsFor<Shape extends z.core.$ZodShape>(place: Place<Shape>): AgentTool[] {
  const { prefix, kind, what, typed, words, toFigures, typedOf } = place
  const { evidenceRoles, statuses } = WorkpaperKinds[kind]
  const workpapers = workpapersOf(kind)
  const statusLabel = labelIn(statuses, '')
  const Chosen = z.object({ workpaper_id: z.uuid('请先查询工作底稿并选择其中一份') })
  const titleOf = ({ year, accountsPeriodEnd }: WorkpaperRow) => `${year} 年度，账目期末 ${accountsPeriodEnd}`

  const query = tool({
    name: `${prefix}.query`,
    title: `查询${what}`,
    description: `查询${what}的年度、金额、状态和复核还缺少的证据，最新的在前`,
    permission: list.access,
    risk: 'read',
    input: z.object({}),
    read: async ({ db }) => {
      const rows = await workpapers.list(db, shown)
      const found = await Promise.all(
        rows.slice(0, shown).map(async (row) => {
          // The roles registered so far decide what is missing; a second document in the same role
          // adds nothing to that.
          const registered = (await evidenceOf(db, row)).map(({ evidence_role }) => evidence_role)
          const missing = missingForReview(kind, registered).map(labelIn(evidenceRoles, ''))
          return { id: row.id, title: titleOf(row), ...typedOf(row), status: statusLabel(row.status), missing }
        }),
      )
      const lines = found.map(
        ({ title, status, missing }) =>
          `- ${title}：${status}${missing.length > 0 ? `，还缺少${missing.join('、')}` : ''}`,
      )
      const more = rows.length > shown ? newestShown(shown, undefined, '份') : ''
      // The plus binds before the ||, so the sentence about having none appears only when there
      // are neither lines nor a remark about more.
      return { data: { workpapers: found }, text: lines.join('\n') + more || `还没有${what}。` }
    },
  })

  const createOne = tool({
    name: `${prefix}.create`,
    title: `新建${what}`,
    description: `新建一份${what}草稿，金额只用用户说的或账簿中的。它是审阅资料，不是申报表。用户确认后才新建。`,
    permission: create.access,
    risk: 'write',
    plan: `create_${prefix}`,
    input: typed,
    payload: typed,
    preview: async ({ db, input }) => {
      // Called for its jurisdiction check alone; the rows are dropped. Without it a company from
      // elsewhere would be refused only when the creation is applied.
      await workpapers.list(db, 0)
      // The result is dropped too: this shows early whether the form accepts the figures, while
      // the payload keeps them as typed and apply converts them again.
      toFigures(input)
      return { input }
    },
    card: async ({ input }) => ({ title: `新建${what}`, fields: fieldsOf(words, textsOf(input)) }),
    apply: async ({ db, member, userId, clock, input }) => {
      const author = { workspaceId: member.workspaceId, userId, now: clock() }
      const { id } = await workpapers.create(db, toFigures(input), author)
      return { id }
    },
  })

  const updateOne = tool({
    name: `${prefix}.update`,
    title: `修改${what}`,
    description: `修改一份${what}草稿，只填写要改的内容。用户确认后才修改。`,
    permission: create.access,
    risk: 'write',
    plan: `update_${prefix}`,
    input: Chosen.extend({ changes: typed.partial() }),
    payload: Chosen.extend({ figures: typed }),
    // The input holds only the changes, the payload the complete figures. Stored texts come first
    // and changes second, so a changed field wins and the others stay as they are.
    preview: async ({ db, input: { workpaper_id, changes } }) => {
      const figures = typed.parse({ ...typedOf(await workpapers.toChange(db, workpaper_id)), ...changes })
      toFigures(figures)
      return { input: { workpaper_id, figures }, subjects: [`workpaper ${workpaper_id}`] }
    },
    card: async ({ db, input: { workpaper_id, figures } }) => {
      // Refuses here if the workpaper has left its draft since the preview; otherwise the new
      // texts are set against those stored now.
      const row = await workpapers.toChange(db, workpaper_id)
      return { title: `修改${what}（${titleOf(row)}）`, fields: changesOf(words, textsOf(figures), typedOf(row)) }
    },
    apply: async ({ db, userId, input: { workpaper_id: id, figures } }) => {
      // Takes the row through toChange once more, so the draft status is checked under the same
      // lock that covers the write.
      await workpapers.change(db, id, toFigures(figures), userId)
      return { id }
    },
  })

  const reviewOne = tool({
    name: `${prefix}.review`,
    title: `复核${what}`,
    description: `把${what}草稿提交复核，或完成复核中的一份；最后编制或修改底稿的人不能完成它的复核。用户确认后才执行。`,
    permission: create.access,
    risk: 'critical',
    plan: `review_${prefix}`,
    input: Chosen,
    payload: Chosen,
    preview: async ({ db, userId, input }) => {
      // Refuses a finished review or a reviewer who wrote the figures last, before anything is put
      // to the user.
      const { row } = await workpapers.toAdvance(db, input.workpaper_id, userId)
      const registered = (await evidenceOf(db, row)).map(({ evidence_role }) => evidence_role)
      // Missing evidence only warns. The step to the next status doesn't look at evidence, yet
      // register takes it for drafts alone, so this is the moment to say so.
      const missing = missingForReview(kind, registered).map(labelIn(evidenceRoles, ''))
      return {
        input,
        subjects: [`workpaper ${row.id}`],
        warnings: missing.length > 0 ? [`还缺少${missing.join('、')}；进入复核后不能再登记证据`] : [],
      }
    },
    card: async ({ db, userId, input }) => {
      const { row, next } = await workpapers.toAdvance(db, input.workpaper_id, userId)
      return {
        title: `${what}（${titleOf(row)}）改为“${statusLabel(next)}”，之后不能再修改`,
        fields: fieldsOf(words, typedOf(row)),
      }
    },
    apply: async ({ db, userId, input }) => workpapers.advance(db, input.workpaper_id, userId),
  })

  return [query, createOne, updateOne, reviewOne]
}

export const workpaperTools: AgentTool[] = [
  ...toolsFor({
    prefix: 'hk_workpapers',
    kind: 'hk_profits_tax',
    what: '香港利得税工作底稿',
    typed: z.object(HkFigures.shape),
    words: {
      year_of_assessment: '课税年度',
      accounts_period_end: '账目期末',
      two_tier_election: ['两级制选举', labelIn(TwoTierElections, '')],
      ...amountWords('hk_profits_tax'),
    },
    toFigures: (typed) => hkFigures(check(HkWorkpaperForm, typed)),
    // hkFigures took the year and the period's end out of the figures, so both are put back here
    // from their own columns.
    typedOf: (row) => ({
      ...textsOf(row.figures),
      year_of_assessment: row.year,
      accounts_period_end: row.accountsPeriodEnd,
    }),
  }),
  ...toolsFor({
    prefix: 'mo_workpapers',
    kind: 'mo_complementary_tax',
    what: '澳门所得补充税工作底稿',
    typed: z.object(MoFigures.shape),
    words: {
      accounts_period_end: '账目期末',
      macau_address_reference: '澳门地址核验说明',
      ...amountWords('mo_complementary_tax'),
    },
    toFigures: (typed) => moFigures(check(MoWorkpaperForm, typed)),
    typedOf: (row) => ({ ...textsOf(row.figures), accounts_period_end: row.accountsPeriodEnd }),
  }),
]

/*
 * Lets the agent open and change ledger accounts, each as a plan that the user confirms. The
 * preview turns the request into a complete input, the card shows it, and apply carries it out
 * through the functions that the rest of bookkeeping uses. Plans name accounts by code rather than
 * by id, because the id behind a code can change before the plan is applied.
 */
import { eq } from 'drizzle-orm'
import { z } from 'zod'
import { AccountTypes, BalanceDirections, codesAbove, typeOfCode } from '#domain/bookkeeping/accounts.ts'
import { accountsApi } from '#domain/bookkeeping/api.ts'
import { AccountChanges, NewAccount } from '#domain/bookkeeping/inputs.ts'
import { labelIn } from '#domain/options.ts'
import { type AgentTool, changesOf, fieldsOf, tool } from '../agent/index.ts'
import type { Db } from '../core/database/database.ts'
import { check } from '../core/http/input.ts'
import { notFound, refuse } from '../core/refusal.ts'
import { changeAccount, checkNewAccount, createAccount, nextCodeBelow } from './accounts.ts'
import { accounts } from './tables.ts'

/**
 * The parent isn't part of the plan, since it follows from the dotted code.
 */
const Planned = NewAccount.omit({ parent_id: true })

/**
 * Locks the row as well as reading it, so the account can't change under the rest of the
 * transaction.
 */
async function accountWith(db: Db, code: string) {
  const [account] = await db.select().from(accounts).where(eq(accounts.code, code)).for('update')
  if (!account) throw notFound(`科目“${code}”`)
  return account
}

const createOne = tool({
  name: 'accounts.create',
  title: '新增会计科目',
  description: '新增一个会计科目，例如给银行存款加一个下级科目。用户确认后才新增。',
  permission: accountsApi.create.access,
  risk: 'write',
  plan: 'create_account',
  input: z.object({
    name: Planned.shape.name,
    parent_code: z.string().trim().optional().describe('上级科目的编码；没有 code 时取它下面的下一个空号'),
    code: z.string().trim().optional().describe('例如 1002.03；一级科目必须给出'),
    balance_direction: Planned.shape.balance_direction.optional().describe('只有一级科目需要'),
    description: Planned.shape.description,
  }),
  payload: Planned,
  preview: async ({ db, input: { parent_code: above, ...input } }) => {
    // A code that is given wins over the parent. With only parent 1002, and 1002.01 and 1002.02
    // taken, this yields 1002.03; it yields nothing once all 99 numbers are used.
    const code = input.code ?? (above && (await nextCodeBelow(db, above)))
    if (!code) throw refuse(422, 'ACCOUNT_CODE_MISSING', '请说明新科目的编码，或它属于哪个上级科目')
    // The last but one entry is the direct parent: 1002 for 1002.03, undefined for a first-level
    // code.
    const parentCode = codesAbove(code).at(-2)
    const parent = parentCode ? await accountWith(db, parentCode) : undefined
    // Type and side come from the parent where there is one, as checkNewAccount refuses a child
    // that differs. Only a first-level account takes its side from the request.
    const wanted = check(Planned, {
      ...input,
      code,
      account_type: parent?.accountType ?? typeOfCode(code),
      balance_direction: parent?.balanceDirection ?? input.balance_direction,
    })
    await checkNewAccount(db, wanted)
    return { input: wanted, subjects: [`account ${code}`] }
  },
  card: async ({ db, input }) => {
    const parent = await checkNewAccount(db, input)
    // Only the first account below a parent takes over its postings, so only then does the card
    // warn of it.
    const isFirst = parent && (await db.$count(accounts, eq(accounts.parentId, parent.id))) === 0
    const fields = fieldsOf(
      {
        code: '编码',
        name: '名称',
        account_type: ['类型', labelIn(AccountTypes, '')],
        balance_direction: ['余额方向', labelIn(BalanceDirections, '')],
        description: '说明',
      },
      input,
    )
    const takesOver = `${parent?.code} ${parent?.name} 已有的分录、期初余额和绑定的银行账户都会转入它`
    return { title: '新增会计科目', fields: [...fields, ...(isFirst ? [{ label: '转入', value: takesOver }] : [])] }
  },
  apply: async ({ db, member, clock, input }) => {
    // Checks everything again under the lock on the chart. For a first account below its parent,
    // the id returned is the one the parent had before.
    const { id, code } = await createAccount(db, member.workspaceId, input, clock())
    return { account_id: id, code }
  },
})

const Change = z.object({ code: z.string().describe('要修改的科目的编码'), changes: AccountChanges })

const updateOne = tool({
  name: 'accounts.update',
  title: '修改会计科目',
  description: '修改一个会计科目的名称或说明，停用或重新启用它，只填写要改的内容。用户确认后才修改。',
  permission: accountsApi.update.access,
  risk: 'write',
  plan: 'update_account',
  input: Change,
  payload: Change,
  preview: async ({ input }) => ({ input, subjects: [`account ${input.code}`] }),
  card: async ({ db, input: { code, changes } }) => {
    const { name, description, isActive } = await accountWith(db, code)
    return {
      title: `修改科目 ${code} ${name}`,
      fields: changesOf({ name: '名称', is_active: '启用', description: '说明' }, changes, {
        name,
        description,
        is_active: isActive,
      }),
    }
  },
  apply: async ({ db, clock, input: { code, changes } }) => {
    // The code is looked up anew, since opening a first account below this one gives its code to
    // another record.
    const { id } = await changeAccount(db, (await accountWith(db, code)).id, changes, clock())
    return { account_id: id, code }
  },
})

export const accountTools: AgentTool[] = [createOne, updateOne]

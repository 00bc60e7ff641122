import { z } from 'zod'
import { formatAmount } from '#domain/money.ts'
import { type AgentTool, tool } from '../agent/index.ts'
import { accountBalances } from './balances.ts'
import { proposeCustomLedger } from './custom/tool.ts'

const shown = 30

const queryAccounts = tool({
  name: 'accounts.query',
  title: '查询科目余额',
  description: '按编码或名称查询会计科目的当前余额；不给 search 时返回全部有余额的科目',
  permission: ['accounts:view', 'entries:view'],
  risk: 'read',
  input: z.object({ search: z.string().max(50).optional() }),
  read: async ({ db, input }) => {
    const search = input.search?.trim() ?? ''
    const balances = (await accountBalances(db, {}))
      .filter(({ account_code, account_name }) => `${account_code} ${account_name}`.includes(search))
      .map(({ account_code, account_name, balance, balance_direction }) => ({
        code: account_code,
        name: account_name,
        side: balance_direction === 'debit' ? '借' : '贷',
        balance: formatAmount(balance),
      }))
    const lines = balances
      .slice(0, shown)
      .map(({ code, name, side, balance }) => `- ${code} ${name}：${side} ${balance}`)
    const more = balances.length > shown ? `\n共 ${balances.length} 个科目，以上是前 ${shown} 个。` : ''
    return { data: { accounts: balances }, text: lines.join('\n') + more || '没有符合条件且有余额的科目。' }
  },
})

export const ledgerTools: AgentTool[] = [queryAccounts, proposeCustomLedger]

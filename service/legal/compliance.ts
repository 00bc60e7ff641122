import { randomUUID } from 'node:crypto'
import { BuiltInRules } from '#domain/ai/labels.ts'
import { accountingDay } from '#domain/dates.ts'
import { complianceCategoryOf } from '#domain/legal/catalogues.ts'
import type { ChatModule } from '../agent/index.ts'
import type { Db } from '../core/database/database.ts'
import { workspaces } from '../core/tables.ts'
import { answerRecords } from './tables.ts'

async function regionOf(db: Db): Promise<string> {
  const [company] = await db
    .select({ place: workspaces.taxLocation, profile: workspaces.jurisdictionProfile })
    .from(workspaces)
  return company?.place?.policy_jurisdiction_code ?? company?.profile.jurisdiction ?? 'CN'
}

/** Questions of law and compliance. Each answer leaves a record by which its quality can be judged later. */
export const complianceQuestions: ChatModule = {
  name: 'compliance_qa',
  permission: 'ai:use',
  task: 'compliance_qa',
  instructions: () =>
    [
      '现在回答企业经营中的法律、税务和劳动合规问题。先给结论，再说明理由和下一步。',
      '没有工具给出的已审核依据时，只说明一般原则，不给出确定判断，并请用户向主管机关或专业人士核实；不编造法条、文号和链接。',
    ].join('\n'),
  tools: [],
  withoutModel: '法律和合规判断需要 AI 模型。请由管理员在“AI 配置”中开启，或先向主管机关、律师或税务师咨询。',
  conclude: async ({ db, question, answer, now }) => {
    const { sources = [], intent } = answer
    const id = randomUUID()
    await db.insert(answerRecords).values({
      id,
      day: accountingDay(now, 'CN'),
      outcome: intent === BuiltInRules ? 'degraded' : sources.length > 0 ? 'answered' : 'not_indexed',
      category: complianceCategoryOf(question.question),
      region: await regionOf(db),
      sources,
    })
    return { sources, confidence: sources.length > 0 ? 'medium' : 'low', diagnostic_id: id }
  },
}

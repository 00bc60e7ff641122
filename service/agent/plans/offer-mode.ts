import { z } from 'zod'
import { tool } from '../tool.ts'

/** Only reading is possible in the way of asking; the panel shows a button that changes over and asks once more. */
export const offerMode = tool({
  name: 'offer_mode_switch',
  title: '切换工作方式',
  description: '询问模式下用户要记账或修改时调用：回答下方会出现“切换到规划并继续”的按钮',
  permission: 'ai:use',
  isBasic: true,
  risk: 'read',
  input: z.object({}),
  read: async () => ({
    data: { offered: 'plan' },
    text: '当前是“询问”方式，只能查询。切换到“规划”后，我会准备好方案供您确认。',
    reply: { pending_switch: { intent: 'plan', confidence: 1 } },
  }),
})

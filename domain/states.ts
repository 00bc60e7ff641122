/*
 * How far something is: a word for each state, and one tone for the word wherever it stands. Amber waits for somebody,
 * red is wrong, green is done where few rows say it, grey no longer counts or doesn't yet; what nearly every row says
 * stays plain text.
 */
const words = {
  warning: [
    '待审核 审核中 待处理 处理中 待执行 待补证 待确认操作 部分已执行 待复核 疑似重复 临近到期',
    '即将到期 紧急 部分收款 未付款 异常 有差额 需管理员开放 运行时未返回 已更正 警告 部分成功',
  ],
  destructive: [
    '已驳回 已拒绝 未通过 失败 执行失败 已阻塞 授权已变化 已逾期 合同逾期 欠款 缺少证据',
    '未上传 已停用 已禁用 已封禁',
  ],
  success: [
    '已通过 已审核 已认证 已收款 已付款 已申报 已缴款 已备案 已匹配 手工匹配 已执行 已完成',
    '已收录 生效中 可用',
  ],
  neutral: [
    '草稿 已作废 已冲红 已取消 已撤回 已过期 已终止 已用完 已标记重复 已离职 待申报 未认证',
    '已锁定 未来 进行中 仅目录 工作区目录 进入业务后可用 已由新方案取代 请在原会话中确认',
    '完全冲红 重复 已归档 已退回 待发布 待治理 已到期',
  ],
  plain: [
    '已过账 已结账 已关闭 开放中 开放 正常 有效 已支付 已报销 已发布 已解决 已计算 已确认',
    '执行中 充裕 成功 待匹配 可用于问答 已批准 已豁免 在职 已封存 已就绪',
  ],
}

export type StateTone = keyof typeof words

const tones = new Map(
  (Object.keys(words) as StateTone[]).flatMap((tone) =>
    words[tone].flatMap((line) => line.split(' ')).map((word): [string, StateTone] => [word, tone]),
  ),
)

export const toneOfState = (word: string): StateTone => tones.get(word) ?? 'neutral'
export const isStateWord = (word: string): boolean => tones.has(word)

import type { ChartRole } from '../chart-roles.ts'

/*
 * The words in which people tell of payments. Whoever says another one is asked about it, unless it is a name from the
 * books.
 */

/** What money was for. Where no account is named for a direction, only the person can tell it. */
export interface Purpose {
  /** What is debited when the company pays. */
  paid?: ChartRole
  /** What is credited when money comes in. */
  received?: ChartRole
  /** Usual names of the part that is meant, where that account is divided. */
  part?: string
  /** An account of the books that was named itself. */
  code?: string
  /** Is paid to the company's own people, or comes from them. */
  isOfStaff?: boolean
  /** Tells of a payment without any other word: 打车 45 元. */
  isAct?: boolean
  /** Alone it doesn't tell who was a guest, and staff are none. */
  isForGuests?: boolean
  /** Says what was bought, and nothing more where something else tells how it is booked. */
  isGoods?: boolean
  /** Names the whole account, of which something else may name the part. */
  isWhole?: boolean
  /** Where it can stand, likely accounts first, though only the person can tell how a payment is booked. */
  among?: readonly ChartRole[]
}

const hospitality: Purpose = { paid: 'administrativeExpenses', part: '业务招待费' }
const delivery: Purpose = { paid: 'sellingExpenses', part: '运输费' }
const repairs: Purpose = { paid: 'administrativeExpenses', part: '修理费' }
const travel: Purpose = { paid: 'administrativeExpenses', part: '差旅费、交通费' }

const purposes: readonly (Purpose & { words: string })[] = [
  { words: '货款 欠款 账款 尾款 余款 采购款 合同款', paid: 'payables', received: 'receivables' },
  { words: '回款', received: 'receivables' },
  { words: '工资 薪资 薪金 薪酬 薪水 奖金 年终奖', paid: 'wages', isOfStaff: true },
  {
    words:
      '税 税费 税款 税收 税金 个税 个人所得税 所得税 企业所得税 增值税 附加税 城建税 印花税 房产税 土地使用税 车船税 契税 关税 利得税 所得补充税',
    paid: 'taxes',
  },
  { words: '垫付款 垫付的款 垫付的钱 垫款 垫的钱', paid: 'otherPayables', isOfStaff: true },
  { words: '投资款 注资 实收资本 出资款', received: 'capital', isOfStaff: true },
  { words: '取现 提现 取款 取现金 提取现金 提取备用金 提备用金', paid: 'cash', isAct: true },
  { words: '存现 现金存入 存入银行 存到银行 存进银行 存银行', received: 'cash', isAct: true },
  {
    words: '利息 银行利息 存款利息 贷款利息 借款利息',
    paid: 'financialExpenses',
    received: 'financialExpenses',
    part: '利息',
  },
  { words: '手续费 银行手续费 转账费 汇费 账户管理费', paid: 'financialExpenses', part: '手续费' },
  {
    words: '快递 顺丰 中通 圆通 申通 韵达 德邦 运费 运输 物流 货运 邮费 邮寄',
    ...delivery,
  },
  { words: '寄 寄快递 寄件', ...delivery, isAct: true },
  { words: '广告 推广 展会 样品 宣传', paid: 'sellingExpenses', part: '广告费、业务宣传费' },
  {
    words: '办公 办公用品 文具 纸 打印 打印纸 打印机 复印 复印纸 墨盒 硒鼓',
    paid: 'administrativeExpenses',
    part: '办公费',
  },
  { words: '房租 租金 租赁费', paid: 'administrativeExpenses', received: 'otherRevenue', part: '租赁费' },
  {
    words: '水费 电费 水电 燃气费 话费 手机话费 电话费 手机费 通讯 网络 宽带 网费',
    paid: 'administrativeExpenses',
    part: '水电费、通讯费',
  },
  { words: '物业', paid: 'administrativeExpenses', part: '物业费、物业管理费' },
  { words: '招待 业务招待 餐费 礼品', ...hospitality },
  { words: '请客 请客户 请客户吃饭 招待客户 宴请', ...hospitality, isAct: true },
  { words: '吃饭 吃了饭 吃顿饭 吃了顿饭 聚餐', ...hospitality, isAct: true, isForGuests: true },
  {
    words: '员工餐费 员工聚餐 工作餐 福利 员工福利 员工体检 团建',
    paid: 'administrativeExpenses',
    part: '福利费、职工薪酬',
  },
  {
    words:
      '差旅 交通 出租车 的士 网约车 滴滴 油费 油钱 高铁 火车票 高铁票 机票 飞机票 地铁 停车 过路费 住宿 酒店 酒店住宿 退票费 改签费',
    ...travel,
  },
  { words: '打车 加油', ...travel, isAct: true },
  { words: '维修 修理 保养 固定资产维修', ...repairs },
  { words: '修车 修空调 修电脑 修打印机', ...repairs, isAct: true },
  {
    words:
      '培训 会议 保险 车险 咨询 顾问 审计 律师 诉讼 公证 检测 软件 域名 商标 专利 代理记账 清洁 保洁 核数 公司秘书 商业登记 差饷',
    paid: 'administrativeExpenses',
  },
  { words: '销售费用', paid: 'sellingExpenses', isWhole: true },
  { words: '管理费用', paid: 'administrativeExpenses', isWhole: true },
  { words: '财务费用', paid: 'financialExpenses', isWhole: true },
  { words: '布料 面料 材料 原料 原材料 配件', isGoods: true, among: ['materials'] },
  { words: '商品 货 货物', isGoods: true, among: ['goods'] },
  { words: '预付款', among: ['prepayments'] },
  { words: '预付', among: ['prepayments'], isAct: true },
  { words: '预收款', among: ['advancesReceived'] },
  { words: '预收', among: ['advancesReceived'], isAct: true },
  { words: '定金 订金', among: ['prepayments', 'advancesReceived'] },
  { words: '押金 保证金', among: ['otherReceivables', 'otherPayables'] },
  { words: '备用金', among: ['otherReceivables'] },
  { words: '罚款 违章 滞纳金 违约金 赔偿 赔偿款 赔款', among: ['nonOperatingExpenses', 'nonOperatingIncome'] },
  { words: '捐款 捐赠', among: ['nonOperatingExpenses', 'nonOperatingIncome'], isAct: true },
  { words: '补贴', among: ['nonOperatingIncome', 'wages'] },
  { words: '社保 社会保险 公积金 强积金', among: ['wages', 'otherPayables'] },
  { words: '借款 贷款', among: ['shortTermLoans', 'longTermLoans', 'otherPayables', 'otherReceivables'] },
  { words: '分红', among: ['profitPayable', 'retainedProfit'] },
  { words: '退货款', among: ['payables', 'receivables'] },
  { words: '存货 库存', among: ['goods', 'materials'] },
  { words: '进货', among: ['goods', 'materials'], isAct: true },
  { words: '固定资产', among: ['fixedAssets'] },
  { words: '无形资产', among: ['intangibleAssets'] },
  { words: '装修', among: ['deferredExpenses', 'administrativeExpenses'] },
]

const words = {
  pays: '付 支付 付款 付出 补付 交 交纳 补交 缴 缴纳 补缴 买 购买 采购 购入 花 花费 充 充值 打了 打给 掏 掏钱 发 发放 补发 还 归还 偿还 还清 结清 转 转账 打款 打到 汇 汇款 出钱 取 提了 代发 借给 支出',
  /** A bank takes its fees and taxes itself; whoever takes it from a wage pays nothing. */
  charges: '扣 扣款 划扣',
  /** The company gives back what somebody has laid out. */
  claims: '报销',
  /** For whom, and who owes it now, only the person can tell. */
  forOthers: '代付 代缴 代交 代买 代扣',
  advances: '垫付 垫了 先垫 代垫 自掏腰包',
  /** Whoever stands before it has got the money, */
  comes: '收到 收 收取 收回 收款 收入 存入 存进 存到 发来 寄来 送来',
  /** or has sent it. */
  sends: '往公司 到账 进账 付来 打来 转来 汇来',
  refunds: '退 退款 退费 退还 退回 返还',
  sells: '销售 卖 卖出 售出 销售收入 营业收入',
  /** It hasn't been paid when one of these stands before the payment, */
  notYet:
    '要 需要 让 叫 能 能不能 可以 同意 审批 通过 如果 假如 以为 差点 以后 每月 每个月 应 应该 应当 必须 想 想要 打算 计划 准备 申请 提醒 通知 记得 催 答应 预计 假设 比如 例如 明早 明晚 今晚 等 来不及 没来得及 不 别 勿 无需 不用 不要 不必 不能 漏 忘了 忘记 明天 后天 下周 下星期',
  /** one of these, which may also be said of papers, */
  without: '无 没 没有 未 尚未 还没',
  /** or of a rent that was paid ahead, */
  ahead: '下个月 下月 下季度',
  /** or one of these anywhere. */
  undone:
    '取消 失败 驳回 别记 不记账 不要记 不要记账 不用记 举个例子 没成功 拒绝 不足 付错 打错 交错 退票 被退 银行退回 记过 记过账 应付 未付 待付 欠付 欠交 欠缴 还欠 尚欠 仍欠 还差 该付 该交 该还 付一下 交一下 买一下',
  /** Alone it tells of a debt, and of no payment. */
  owed: '欠 拖欠',
  oneself: '自己 自己的 我的 本人 个人',
  staff: '老板 老板娘 股东 法人 总经理 经理 董事长 员工 职工 同事 业务员 司机',
  customer: '客户 顾客 买家 买方 租客 租户 承租方 借款人',
  supplier: '供应商 供货商 房东 税务局 厂家 卖家 卖方 物业公司 快递公司 物流公司 运输公司 广告公司 装修公司 保险公司',
  /** Whoever pays with it pays nothing themselves. */
  ownMoney: '公司账户 公司的账户 公司卡 公司的卡 对公 对公账户 公账',
  cash: '现金 零钱',
  bank: '银行 网上银行 手机银行 微信 支付宝 扫码 网银 刷卡 支票 基本户 一般户 工行 农行 中行 建行 交行 招行 工商银行 农业银行 中国银行 建设银行 交通银行 招商银行 邮储银行 中信银行 浦发银行 民生银行 兴业银行 平安银行 光大银行 汇丰 汇丰银行 恒生银行 渣打银行 中银香港 东亚银行 大丰银行',
  papers:
    '附件 票 发票 普票 普通发票 电子发票 收据 单据 小票 回单 凭证 账单 罚单 通知书 欠条 借条 发票号 发票号码 含税',
  specialInvoice: '专票 专用发票 增值税专用发票',
  to: '给 向 为',
  insteadOf: '替 帮 代',
  /** The payment isn't quite as it sounds. */
  unsure: '重复 一半 大约 大概 约 左右 可能 好像 部分 明年 信用卡 汇票 承兑汇票 工厂 车间 子公司 分公司 总公司 母公司',
  /** The sentence is about something else. */
  elsewhere: '工资条 登记 新增 新建 录入 报销单 底稿 计提 预提 结转 摊销 折旧 冲销 红冲 删掉 删除 撤销 作废 审核',
  /** Kept for years: who sells it has no sales revenue. */
  equipment: '车辆 汽车 设备 空调 电脑 机器',
  filler:
    '你好 您好 谢谢 辛苦了 的 了 啦 是 有 在 用 从 由 以 把 将 到 去 来 回来 刷 了台 了辆 和 及 以及 还有 与 各 都 也 又 于 因 早上 上午 中午 下午 晚上 清 掉 终于 才 刚 刚刚 刚才 已 已经 我 我们 咱们 公司 我司 本公司 帮我 请 麻烦 一下 记 记账 记录 记一笔 记一下 入账 计入 记入 列入 作为 一笔 笔 共 共计 合计 总共 一共 分别 金额 人民币 整 钱 款 费 费用 用品 单 销售部 市场部 财务部 行政部 人事部 采购部 技术部 研发部 生产部 备用 开票 后补 财务 会计 出纳 办公室 会议室 仓库 宿舍 员工宿舍 厂房 门店 销售人员 管理人员 市内 出差 招聘 账户 卡 张数 原始凭证 合同',
} as const

export interface Word {
  kind: keyof typeof words | 'purpose' | 'partner' | 'employee'
  purpose?: Purpose
}

export const table: ReadonlyMap<string, Word> = new Map<string, Word>([
  ...Object.entries(words).flatMap(([kind, all]) =>
    all.split(' ').map((word): [string, Word] => [word, { kind: kind as keyof typeof words }]),
  ),
  ...purposes.flatMap(({ words: all, ...purpose }) =>
    all.split(' ').map((word): [string, Word] => [word, { kind: 'purpose', purpose }]),
  ),
])

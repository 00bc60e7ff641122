/**
 * Words of business and law, each line one meaning: first its name, then what people call it otherwise. Several names
 * joined by + are what one word says at once. Words stand here also where no entry speaks of them, so that 陪产假 isn't
 * taken for 产假, nor 订金 for 定金.
 */
const ofWork = `
员工 职工 雇员 劳动者 工人 打工人 伙计 下属
员工+合同 劳动合同 用工合同 劳动关系 用工协议
劳动仲裁 劳动争议 劳动纠纷 仲裁员工
入职 新员工 新人 招聘 录用 用工之日 上岗 报到
试用期 试用 考察期 转正
辞退 解雇 解聘 开除 开掉 炒掉 炒鱿鱼 辞掉 劝退 让他走人 让他走 让她走 解除劳动合同 解除劳动关系 终止劳动合同
裁员 裁减人员 裁人 裁掉
离职 辞职 辞工 跳槽 提出离职 走人 想走 不想干 不干了 走了
经济补偿+补偿 经济补偿 经济补偿金 补偿金 遣散费 n+1
违法+辞退 非法解雇 违法解除 2n
代通知金
年休假 年假 带薪假 带薪休假 带薪年休假 带薪年假
产假
陪产假 护理假
婚假
丧假
病假 生病 患病 住院 医疗期
事假 请假
哺乳假 哺乳时间
育儿假
探亲假
调休 补休
怀孕 孕期 孕妇 哺乳期 三期 产期
工伤 工伤保险 职业病
加班 加点 延长工作时间
加班+工资 加班费 加班工资 加班薪水 加班的钱
工资 薪水 薪资 月薪 薪酬 底薪 工钱 薪金 劳动报酬 基本工资
最低工资 最低工资标准 最低月薪 最低时薪
日工资+工资 日工资 日薪 一天工资 一天的工资 每天的工资 月计薪天数
社保 社会保险 五险 五险一金 养老保险 医保 社会保险费 社保费
缴费基数 社保基数
住房公积金
竞业限制 竞业协议 竞业禁止 竞业条款 竞业
服务期 培训协议 培训服务期
培训 培训费 培训费用
无固定期限 无固定期限劳动合同 长期合同
非全日制 兼职 小时工 钟点工 临时工
退休 返聘 退休返聘 退休人员 超龄
退休年龄 几岁退休 多大退休 什么时候退休 延迟退休 弹性退休
退休金 养老金
实习 实习生 实习期
劳务派遣 派遣 派遣工
劳务合同 劳务关系 劳务费
外籍员工 外国人
违纪 旷工 严重违反规章制度 违反规章制度 违反制度 严重失职
迟到 早退
规章制度 员工手册
扣款+工资 扣工资 扣薪 扣钱
调岗 调整岗位 换岗
降薪 减薪 降工资
工作时间 工时 上班时间
奖金 提成 绩效奖
年终奖 十三薪
高温补贴 高温津贴 防暑降温费
津贴 补贴
离职证明
不能胜任 不达标 绩效不合格 绩效不达标 业绩不达标 业绩不合格 表现不好 表现差 能力不行 不合格 不符合录用条件
工会
节假日 法定节假日 法定休假日 国庆节 国庆 春节 过年 五一 元旦 中秋 端午 清明
休息日 周末 双休日 周六 周日 星期天
考勤 打卡
孕检 产检
`

const ofOthers = `
合同 协议 合约
签订 签 签署 签约
未签订 没签 没有签 未签 不签 一直没签 没签订 忘记签 忘了签 忘了和员工签
放弃 自愿放弃 不交 不缴 不想交 不愿交 不买社保
续签 续约 续订 不续签
签字 签名 签收
公告 登报
折现 折算成钱 折成钱 折钱
死亡 去世 过世 身故
胜诉 打赢官司 官司赢了 赢了官司 官司打赢
违约 违反 毁约 反悔 不卖了 不买了 不要货 不履行 不守约 不按合同 不发货 不交货 没交货 没发货 迟迟不发 延迟交货 延误交货 逾期交货 不能按时交货 没法按时交货 无法按时交货 交不了货
供应商 供货商 供货方 卖方 卖家
买方 买家 客户
买卖+合同 买卖合同 采购合同 销售合同 购销合同 供货合同
未约定 没写 没有写明 没写明 没有写 没约定 没有约定 没说 没说好 没讲好
过高 太高 过分高
过长 太长 太久 超过上限 超过法定上限 超过期限
区别 差别 不同
法院
违约金 违约赔偿
违法 非法
赔偿 赔偿金 索赔 赔钱 赔付 赔
补偿 给补偿
定金
订金 诚意金 意向金
押金
保证金 质保金
预付款 预付
解除 解约 终止 取消合同+合同 取消 退出
撤销
变更 改成 改为 要改 调整
新人选 换人 接任 接替
不可抗力 疫情 台风 地震 洪水 自然灾害
质量问题 质量 次品 瑕疵 残次品 质量异议 货有问题
验收 检验
退货
付款 支付 结款 打款 结账 给钱 付钱
货款 工程款
拖欠 货款拖了 欠款 欠钱 欠债 不还钱 不付款 不给钱 逾期付款 逾期 没付 拖着不付 赖账 欠 催款 讨债 追债 要账 催收
利息 利率 年息 月息 年利率 逾期利息
借款 借钱 借贷 民间借贷 借条 欠条 出借
贷款 银行贷款
砍头息 预扣利息 先扣利息 先扣掉利息
保证 担保 担保人 保证人 连带保证
抵押 质押
分期付款 分期
租赁 租房 出租 承租 租约 租来 租给 租期 搬走 办公室租赁 厂房租赁
租金+租赁 租金 房租
转租+租赁 转租 二房东 分租
房东+租赁 房东 出租人
租客+租赁 租客 承租人 租户
退租+租赁 退租
免责条款 免责 免责声明 概不负责
格式条款 格式合同 霸王条款 标准合同
债权转让 转让应收账款 转让债权 应收账款转让 转让应收款 保理
欺诈 被骗 受骗 胁迫 重大误解
委托 委托合同 顾问合同 代理合同
技术开发 委托开发 外包开发 研究开发 软件开发 开发的软件 外包
专利 专利权 专利申请权
著作权 版权 软件著作权
商标
商业秘密
诉讼时效 过诉讼时效
起诉 打官司 官司 诉讼 上法院
诉讼费 受理费 案件受理费 起诉费用 立案费 法院收费
管辖 管辖法院 哪里的法院 哪个法院 在哪起诉
支付令
强制执行 申请执行 执行时效 执行判决
财产保全 保全
仲裁
仲裁条款
大企业 大公司 大型企业 国企 央企
政府部门 政府 机关 事业单位
中小企业 小企业
发票 开票
专用发票 专票 增值税专用发票
电子签名 电子合同 线上签约 电子签章 电子印章 电子签
盖章 公章 印章
口头合同+合同 口头 口头协议
复印件
注册资本 注册资金
出资 实缴 认缴 缴足 缴纳出资
减资 减少注册资本
增资 增加注册资本
股东
股东会 股东大会
表决 表决权 投票 股东同意
董事 董事会 执行董事
监事 监事会
法定代表人 法人代表 法人
章程 公司章程
一人公司 一人有限公司 一人有限责任公司 一人独资公司
个人独资企业 个人独资 独资企业
合伙企业 合伙人 合伙
个体工商户 个体户
分公司
子公司
债务 债务人 欠的债
分红 分配利润 利润分配 分利润
股权 股份
优先购买权
注销 关闭公司 公司不开了
破产
吊销 吊销执照
营业执照 执照
许可证
经营范围
注册地址
年报 年度报告 工商年报
查账
小规模纳税人 小规模
一般纳税人
增值税
企业所得税
所得税
个人所得税 个税
利得税
薪俸税
印花税
契税
房产税
关税
消费税
土地增值税
附加税 城建税 教育费附加
税 交税 纳税 缴税 税费
税率 征收率 税点
免税 不用交税 免征 免交 免缴 起征点 免税额度
免税+增值税 免增值税 免征增值税 免交增值税 不用交增值税 不交增值税
抵扣 认证
滞纳金
个人信息 隐私 个人资料 客户资料 客户信息 个人数据 员工资料
敏感信息 敏感个人信息 人脸识别 人脸 指纹
泄露 泄漏 外泄
`

/** So much is about them that they say little. */
const broad = new Set('员工 合同 签订 入职 付款 赔偿 补偿 股东 货款 供应商 买方 买卖 法院'.split(' '))
export const isSmall = (name: string): boolean => broad.has(name)
/** On its own it names no subject. */
export const isCommon = (name: string): boolean => name === '工资' || isSmall(name)

/** What holds for one of a line says nothing about the others, and nothing about taxes where it isn't of them. */
export const kinds: readonly (readonly string[])[] = [
  '小规模纳税人 一般纳税人',
  '一人公司 个人独资企业 合伙企业 个体工商户 分公司 子公司',
  '定金 订金 押金 保证金 预付款',
  '委托 租赁 借款 保证 技术开发 分期付款',
  '大企业 政府部门',
  '税',
  '实习 劳务派遣 劳务合同 非全日制 外籍员工 退休',
].map((line) => line.split(' '))

export const vocabulary = ofWork + ofOthers

const meanings = new Map<string, readonly string[]>()
function learn(lines: string, implied: readonly string[]): void {
  for (const line of lines.trim().split('\n')) {
    const [name = '', ...others] = line.split(' ')
    const names = name.split('+')
    for (const word of names.length > 1 ? others : [name, ...others]) meanings.set(word, [...names, ...implied])
  }
}
learn(ofOthers, [])
// Whose work is spoken of is an employee, named or not.
learn(ofWork, ['员工'])

const longestFirst = [...meanings.keys()].sort((one, other) => other.length - one.length)
const known = new RegExp(longestFirst.map((word) => word.replace('+', '\\+')).join('|'), 'g')

/** What a text names, and the text without that. */
export function namedIn(text: string): { names: Set<string>; rest: string } {
  const names = new Set<string>()
  const rest = text.replace(known, (word) => {
    for (const name of meanings.get(word) ?? []) names.add(name)
    return ' '
  })
  return { names, rest }
}

/** A text with blanks of their own length in place of what it names. */
export const withoutNames = (text: string): string => text.replace(known, ({ length }) => ' '.repeat(length))

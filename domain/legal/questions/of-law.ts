/** What people name who ask what the law says. Neither the books nor the help speak of it. */
const ofLaw = new RegExp(
  [
    '《[^《》]+》|民法典|劳动(?:合同)?法|公司法|税法|法律|法规|法定|合法|违法|犯法|违规|合规',
    '税怎么[算交缴]|税率|征收率|起征点|免税|免征|能抵扣|可以抵扣|税收优惠|滞纳金',
    '违约|赔偿|补偿|续租|续签|解除|公司注销|注销公司|辞退|解雇|开除|裁员|试用期|加班|年假|产假|病假|婚假|陪产假|工伤|竞业|社保基数|公积金比例|最低工资',
    '仲裁|起诉|诉讼|时效|处罚|罚款|许可证|资质|商标|专利|营业执照|股东会|董事会|监事|法定代表人|注册资本|定金',
  ].join('|'),
)
const asking =
  /什么|怎么|怎样|如何|为何|多久|多少|多长|几|哪|谁|是否|能否|可否|有没有|(\p{Script=Han})不\1|[吗呢？?]|起征点$|率$/u

/** Whoever names a stretch of time or what was paid asks for figures of the company, or else how to enter them. */
const ofBooks = new RegExp(
  [
    '[本这上下]个?(?:月|季|周|星期)|\\d月|余额|支出|收入|花了|付了|收了|收到|收回|交了|明细|清单|列表|名单|情况|统计|汇总|分析|合计|总额|我的',
    '入账|记账|做账|分录|科目|凭证|录入|登记|填写|修改|上传|导入|导出|打印|设置|在哪',
  ].join('|'),
)

export const asksOfBooks = (question: string): boolean => ofBooks.test(question)

/** Whether a question is one of law, as far as its words tell. */
export const asksOfLaw = (question: string): boolean =>
  ofLaw.test(question) && asking.test(question) && !asksOfBooks(question)

/*
 * Holds the constant names, prices and account codes that simulated business is built from. In
 * trade.ts a sale picks a customer and one of the goods, a purchase picks a supplier, and an
 * expense picks an errand; what is picked goes into the text and tags of the voucher. Account
 * codes tie the lists together: each `account` of the goods and errands is a key of `subAccounts`,
 * and so are both bank accounts.
 */
import type { Tags } from './books.ts'

/** Invented firms, goods and errands of a trading company in housewares. */
export const customers = [
  '苏州沐禾家居',
  '宁波海岚百货',
  '无锡锦棠礼品',
  '南京栖木生活馆',
  '上海檀溪商贸',
  '合肥暖巷超市',
  '嘉兴知屋电商',
  '绍兴青篱酒店用品',
  '温州拾光家品',
  '金华万象批发行',
  '常州云朵母婴',
  '南通麦田厨具',
  '扬州晴川茶具',
  '湖州竹里民宿',
  '徐州恒达商行',
  '福州榕荫百货',
  '厦门浪屿优选',
  '武汉江语家居',
  '长沙橘岸便利',
  '成都锦里小铺',
  '重庆山叠商贸',
  '西安雁来礼品',
  '郑州中原好物',
  '青岛帆影生活',
] as const

/**
 * A purchase puts the picked name into its text and into the partner tag of account 2202, and the
 * later payment uses the same name, so that a debt and its settlement meet under one partner.
 */
export const suppliers = [
  '义乌捷丰日用品厂',
  '永康铁匠五金',
  '德化白瓷坊',
  '台州塑之源模具',
  '佛山亮家灯饰厂',
  '潮州韩江陶瓷',
  '南通绵语纺织',
  '东莞精诚包装',
  '慈溪小海电器',
  '揭阳不锈钢制品厂',
] as const

/** What the company has opened below the accounts of the first level. */
export const subAccounts = {
  '1002.01': '工商银行基本户',
  '1002.02': '招商银行一般户',
  '1122.01': '经销客户',
  '1122.02': '平台客户',
  '5001.01': '餐厨用品',
  '5001.02': '家纺用品',
  '5001.03': '小家电',
  '5001.04': '收纳日用',
  '5403.01': '城市维护建设税',
  '5403.02': '教育费附加',
  '5601.01': '职工薪酬',
  '5601.02': '运输费',
  '5601.03': '广告费和业务宣传费',
  '5601.04': '平台服务费',
  '5601.05': '包装费',
  '5601.06': '差旅费',
  '5601.07': '租赁费',
  '5602.01': '职工薪酬',
  '5602.02': '社会保险费',
  '5602.03': '办公费',
  '5602.04': '交通费',
  '5602.05': '业务招待费',
  '5602.06': '租赁费',
  '5602.07': '水电通讯费',
  '5602.08': '折旧摊销费',
  '5602.09': '修理费',
  '5602.10': '仓储装卸费',
  '5602.11': '研究费用',
  '5603.01': '手续费',
  '5603.02': '利息费用',
} as const

/**
 * Errands, the monthly routine and the sales repeat these names as literals in their tags, so a
 * renamed department has to change there as well.
 */
export const departments = ['销售部', '电商部', '仓储部', '行政部', '设计部'] as const
/**
 * Also repeated as literals: the first in the fitting-out costs and one errand, the second in the
 * research wages, the third in sales of November.
 */
export const projects = ['苏州门店开业', '自有品牌研发', '双十一大促'] as const

/** Price per piece before tax, in yuan. */
export const goods = [
  { name: '保温杯', unit: '只', price: 68, account: '5001.01' },
  { name: '陶瓷餐具套装', unit: '套', price: 198, account: '5001.01' },
  { name: '不锈钢炒锅', unit: '口', price: 239, account: '5001.01' },
  { name: '护眼台灯', unit: '台', price: 159, account: '5001.03' },
  { name: '棉麻四件套', unit: '套', price: 329, account: '5001.02' },
  { name: '收纳箱', unit: '个', price: 45.5, account: '5001.04' },
  { name: '电热水壶', unit: '台', price: 128, account: '5001.03' },
  { name: '浴巾', unit: '条', price: 39.9, account: '5001.02' },
  { name: '空气加湿器', unit: '台', price: 176, account: '5001.03' },
  { name: '茶具礼盒', unit: '盒', price: 268, account: '5001.01' },
] as const

/** Everyday spending: what for, the account that bears it, and whose it is. */
export const errands: readonly { text: string; account: string; tags?: Tags }[] = [
  { text: '支付快递运费', account: '5601.02', tags: { department: '仓储部' } },
  { text: '支付电商平台推广费', account: '5601.03', tags: { department: '电商部' } },
  { text: '支付平台服务费', account: '5601.04', tags: { department: '电商部' } },
  { text: '支付包装材料款', account: '5601.05', tags: { department: '仓储部' } },
  { text: '报销业务员差旅费', account: '5601.06', tags: { department: '销售部' } },
  { text: '购买办公用品', account: '5602.03', tags: { department: '行政部' } },
  { text: '报销市内交通费', account: '5602.04' },
  { text: '支付仓库装卸费', account: '5602.10', tags: { department: '仓储部' } },
  { text: '支付设备维修费', account: '5602.09' },
  { text: '支付业务招待费', account: '5602.05', tags: { department: '销售部', project: '苏州门店开业' } },
]

/** Invented numbers, by the account of the books. */
export const bankAccounts = { '1002.01': '1202020209900123456', '1002.02': '571900123410806' } as const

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

/** Price per piece before tax, in yuan. */
export const goods = [
  { name: '保温杯', unit: '只', price: 68 },
  { name: '陶瓷餐具套装', unit: '套', price: 198 },
  { name: '不锈钢炒锅', unit: '口', price: 239 },
  { name: '护眼台灯', unit: '台', price: 159 },
  { name: '棉麻四件套', unit: '套', price: 329 },
  { name: '收纳箱', unit: '个', price: 45.5 },
  { name: '电热水壶', unit: '台', price: 128 },
  { name: '浴巾', unit: '条', price: 39.9 },
  { name: '空气加湿器', unit: '台', price: 176 },
  { name: '茶具礼盒', unit: '盒', price: 268 },
] as const

/** Everyday spending: what for, and the account that bears it. */
export const errands = [
  { text: '支付快递运费', account: '5601' },
  { text: '支付电商平台推广费', account: '5601' },
  { text: '支付平台服务费', account: '5601' },
  { text: '支付包装材料款', account: '5601' },
  { text: '报销业务员差旅费', account: '5601' },
  { text: '购买办公用品', account: '5602' },
  { text: '报销市内交通费', account: '5602' },
  { text: '支付仓库装卸费', account: '5602' },
  { text: '支付设备维修费', account: '5602' },
  { text: '支付业务招待费', account: '5602' },
] as const

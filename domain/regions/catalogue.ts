/**
 * Builds the list of countries, provinces and cities that the lookups in `index.ts` search.
 * Provinces are made from their rows first, because each city looks up its province there to get
 * its full label. The order of `Regions` matters: the map by code and the search by name let the
 * later row win, so `CN-BJ` yields the city. A search by credit code instead takes the first match
 * when no city fits.
 */
export interface RegionEntry {
  /**
   * The parts between hyphens are the hierarchy: `placesAround` turns `CN-ZJ-HZ` into itself,
   * `CN-ZJ` and `CN`. A code must therefore begin with the code of the place it lies in.
   */
  code: string
  label: string
  /**
   * Compared as whole names, not as parts of a text.
   */
  aliases: readonly string[]
  /** How the division code inside a unified social credit code begins. */
  usccPrefix?: string
  level: 'country' | 'province' | 'city'
}

/**
 * They have no `usccPrefix`, so a credit code never resolves to one of them. Hong Kong and Macao
 * have codes of their own without `CN-`, so `isPlaceIn` doesn't count them under `CN`.
 */
const countries: readonly RegionEntry[] = [
  { code: 'CN', label: '全国', aliases: ['中国大陆', '中国'], level: 'country' },
  { code: 'HK', label: '香港特别行政区', aliases: ['香港'], level: 'country' },
  { code: 'MO', label: '澳门特别行政区', aliases: ['澳门'], level: 'country' },
  { code: 'US', label: 'United States', aliases: ['美国', 'United States', 'USA'], level: 'country' },
]

/**
 * The prefix has two digits for a province and four for a city, and a city's begins with its
 * province's: 33 and 3301.
 */
type Row = readonly [code: string, name: string, short: string, usccPrefix: string]

const provinceRows: readonly Row[] = [
  ['CN-BJ', '北京市', '北京', '11'],
  ['CN-TJ', '天津市', '天津', '12'],
  ['CN-HE', '河北省', '河北', '13'],
  ['CN-SX', '山西省', '山西', '14'],
  ['CN-NM', '内蒙古自治区', '内蒙古', '15'],
  ['CN-LN', '辽宁省', '辽宁', '21'],
  ['CN-JL', '吉林省', '吉林', '22'],
  ['CN-HLJ', '黑龙江省', '黑龙江', '23'],
  ['CN-SH', '上海市', '上海', '31'],
  ['CN-JS', '江苏省', '江苏', '32'],
  ['CN-ZJ', '浙江省', '浙江', '33'],
  ['CN-AH', '安徽省', '安徽', '34'],
  ['CN-FJ', '福建省', '福建', '35'],
  ['CN-JX', '江西省', '江西', '36'],
  ['CN-SD', '山东省', '山东', '37'],
  ['CN-HA', '河南省', '河南', '41'],
  ['CN-HB', '湖北省', '湖北', '42'],
  ['CN-HN', '湖南省', '湖南', '43'],
  ['CN-GD', '广东省', '广东', '44'],
  ['CN-GX', '广西壮族自治区', '广西', '45'],
  ['CN-HI', '海南省', '海南', '46'],
  ['CN-CQ', '重庆市', '重庆', '50'],
  ['CN-SC', '四川省', '四川', '51'],
  ['CN-GZ', '贵州省', '贵州', '52'],
  ['CN-YN', '云南省', '云南', '53'],
  ['CN-XZ', '西藏自治区', '西藏', '54'],
  ['CN-SN', '陕西省', '陕西', '61'],
  ['CN-GS', '甘肃省', '甘肃', '62'],
  ['CN-QH', '青海省', '青海', '63'],
  ['CN-NX', '宁夏回族自治区', '宁夏', '64'],
  ['CN-XJ', '新疆维吾尔自治区', '新疆', '65'],
]

/** The capital of each province, and Shenzhen. A municipality is its own capital and shares the province's code. */
const cityRows: readonly Row[] = [
  ['CN-BJ', '北京市', '北京', '1101'],
  ['CN-TJ', '天津市', '天津', '1201'],
  ['CN-HE-SJZ', '石家庄市', '石家庄', '1301'],
  ['CN-SX-TY', '太原市', '太原', '1401'],
  ['CN-NM-HH', '呼和浩特市', '呼和浩特', '1501'],
  ['CN-LN-SY', '沈阳市', '沈阳', '2101'],
  ['CN-JL-CC', '长春市', '长春', '2201'],
  ['CN-HLJ-HRB', '哈尔滨市', '哈尔滨', '2301'],
  ['CN-SH', '上海市', '上海', '3101'],
  ['CN-JS-NJ', '南京市', '南京', '3201'],
  ['CN-ZJ-HZ', '杭州市', '杭州', '3301'],
  ['CN-AH-HF', '合肥市', '合肥', '3401'],
  ['CN-FJ-FZ', '福州市', '福州', '3501'],
  ['CN-JX-NC', '南昌市', '南昌', '3601'],
  ['CN-SD-JN', '济南市', '济南', '3701'],
  ['CN-HA-ZZ', '郑州市', '郑州', '4101'],
  ['CN-HB-WH', '武汉市', '武汉', '4201'],
  ['CN-HN-CS', '长沙市', '长沙', '4301'],
  ['CN-GD-GZ', '广州市', '广州', '4401'],
  ['CN-GD-SZ', '深圳市', '深圳', '4403'],
  ['CN-GX-NN', '南宁市', '南宁', '4501'],
  ['CN-HI-HK', '海口市', '海口', '4601'],
  ['CN-CQ', '重庆市', '重庆', '5001'],
  ['CN-SC-CD', '成都市', '成都', '5101'],
  ['CN-GZ-GY', '贵阳市', '贵阳', '5201'],
  ['CN-YN-KM', '昆明市', '昆明', '5301'],
  ['CN-XZ-LS', '拉萨市', '拉萨', '5401'],
  ['CN-SN-XA', '西安市', '西安', '6101'],
  ['CN-GS-LZ', '兰州市', '兰州', '6201'],
  ['CN-QH-XN', '西宁市', '西宁', '6301'],
  ['CN-NX-YC', '银川市', '银川', '6401'],
  ['CN-XJ-URC', '乌鲁木齐市', '乌鲁木齐', '6501'],
]

/**
 * The label is already the full name, so only the short form is needed as an alias.
 */
const provinces = provinceRows.map(
  ([code, label, short, usccPrefix]): RegionEntry => ({
    code,
    label,
    aliases: [short],
    usccPrefix,
    level: 'province',
  }),
)

const cities = cityRows.map(([code, name, short, usccPrefix]): RegionEntry => {
  // The hyphen keeps a municipality from finding itself: `CN-BJ` doesn't begin with `CN-BJ-`. It
  // gets no province, and its label stays 北京市 instead of doubling.
  const province = provinces.find((region) => code.startsWith(`${region.code}-`))
  // The label joins both names, as in 浙江省杭州市, so the city's own name has to be among the aliases
  // to be found.
  return { code, label: `${province?.label ?? ''}${name}`, aliases: [name, short], usccPrefix, level: 'city' }
})

/** Places whose policies a workspace can follow, from the country down. */
export const Regions: readonly RegionEntry[] = [...countries, ...provinces, ...cities]

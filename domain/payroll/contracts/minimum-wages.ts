import type { Day } from '../../dates.ts'
import { type Cents, toCents } from '../../money.ts'

/**
 * Monthly minimum wages by place, the highest step first, each from a day on. Published by the provinces; the ministry
 * collects them each quarter.
 */
const wages: readonly (readonly [place: string, since: Day, steps: readonly number[]])[] = [
  ['北京', '2025-09-01', [2540]],
  ['天津', '2025-09-01', [2510]],
  ['河北', '2025-12-01', [2380, 2230, 2080]],
  ['山西', '2026-10-01', [2350, 2250, 2150]],
  ['内蒙古', '2025-12-01', [2380, 2310, 2250]],
  ['辽宁', '2025-12-01', [2230, 2080, 1930]],
  ['吉林', '2025-12-01', [2230, 2020, 1870]],
  ['黑龙江', '2025-12-01', [2270, 2010, 1910]],
  ['黑龙江', '2026-12-01', [2350, 2150, 2050]],
  ['上海', '2025-07-01', [2740]],
  ['江苏', '2026-01-01', [2660, 2430, 2180]],
  ['浙江', '2026-01-01', [2660, 2430, 2180]],
  ['安徽', '2025-09-01', [2320, 2170, 2100, 2000]],
  ['福建', '2025-04-01', [2265, 2195, 2045, 1895]],
  ['江西', '2025-12-01', [2240, 2090, 1950]],
  ['山东', '2025-10-01', [2400, 2210, 2020]],
  ['河南', '2025-12-01', [2350, 2150, 2000]],
  ['湖北', '2025-12-01', [2400, 2130, 1970]],
  ['湖南', '2025-09-01', [2200, 2000, 1800]],
  ['深圳', '2026-09-01', [2700]],
  ['广东', '2026-09-01', [2680, 2300, 2040]],
  ['广西', '2025-07-01', [2200, 2040, 1870]],
  ['海南', '2025-12-01', [2250, 2070]],
  ['重庆', '2025-01-01', [2330, 2200]],
  ['四川', '2025-01-01', [2330, 2200]],
  ['贵州', '2025-02-01', [2130, 1980, 1890]],
  ['云南', '2026-09-01', [2270, 2120, 1970]],
  ['西藏', '2025-11-01', [2360]],
  ['陕西', '2026-01-01', [2376, 2250, 2140]],
  ['甘肃', '2025-12-01', [2200, 2130, 2080]],
  ['青海', '2025-05-01', [2080]],
  ['宁夏', '2025-01-01', [2235, 2080]],
  ['宁夏', '2026-11-01', [2350, 2190]],
  ['新疆', '2026-10-01', [2270, 2080, 1930]],
]

/** Which step holds in a city. Of the places marked as cores the counties often have a lower one. */
const cities: readonly (readonly [province: string, step: number, names: string, isCore?: true])[] = [
  ['广东', 1, '广州'],
  ['广东', 2, '珠海 佛山 东莞 中山'],
  ['广东', 3, '惠州'],
  ['江苏', 1, '南京 苏州 无锡'],
  ['浙江', 1, '杭州 宁波', true],
  ['福建', 1, '厦门'],
  ['福建', 2, '福州'],
  ['山东', 1, '济南 青岛', true],
  ['辽宁', 1, '大连'],
  ['辽宁', 1, '沈阳', true],
  ['河南', 1, '郑州'],
  ['湖北', 1, '武汉', true],
  ['湖南', 1, '长沙', true],
  ['安徽', 1, '合肥', true],
  ['江西', 1, '南昌', true],
  ['山西', 1, '太原', true],
  ['陕西', 1, '西安', true],
  ['四川', 1, '成都', true],
  ['重庆', 1, '重庆', true],
  ['贵州', 1, '贵阳', true],
  ['云南', 1, '昆明', true],
  ['广西', 1, '南宁', true],
  ['海南', 1, '海口 三亚'],
  ['吉林', 1, '长春', true],
  ['黑龙江', 1, '哈尔滨', true],
  ['甘肃', 1, '兰州', true],
  ['宁夏', 1, '银川'],
]

const cityIn = (place: string) =>
  cities.find(
    ([, , names, isCore]) => names.split(' ').some((name) => place.includes(name)) && !(isCore && /县/.test(place)),
  )

/** An address names its province before anything that sounds like another one. */
function provinceIn(place: string): string | undefined {
  const named = wages.map(([name]) => name).filter((name) => place.includes(name))
  return named.sort((one, other) => place.indexOf(one) - place.indexOf(other))[0]
}

export interface LocalMinimum {
  monthly: Cents
  /** The place is known no closer than by its province, whose lowest step this is: no less is lawful anywhere there. */
  isLowest: boolean
}

/** What an employee must earn at least where the work is done; undefined for a place that isn't known. */
export function minimumWageAt(place: string, day: Day): LocalMinimum | undefined {
  const city = cityIn(place)
  // Shenzhen has a wage of its own.
  const where = place.includes('深圳') ? '深圳' : (provinceIn(place) ?? city?.[0])
  const steps = wages.findLast(([name, since]) => name === where && since <= day)?.[2] ?? []
  const known = steps.length === 1 ? steps[0] : city && city[0] === where ? steps[city[1] - 1] : undefined
  const amount = known ?? steps.at(-1)
  return amount === undefined ? undefined : { monthly: toCents(String(amount)), isLowest: known === undefined }
}

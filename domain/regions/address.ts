/** As addresses begin: province, city, district, street. A number or a road ends it. */
const province = '(?:[^\\d省市区县路街]{2,6}(?:省|自治区|特别行政区)|(?:北京|上海|天津|重庆)市)'
const city = '[^\\d省市区县盟路街巷弄号]{2,10}(?:市|自治州|地区|盟)'
const district = '[^\\d市区县旗路街巷弄号]{1,9}(?:自治县|新区|[区县市旗])'
const street = '[^\\d路街巷弄号镇乡]{1,8}(?:街道|镇|乡|苏木)'
const beginning = new RegExp(`^(?:中国)?(?:${province})?(?:${city})?(?:${district})?(?:${street})?`)

/** Puts an address into another region. House and road stay. */
export function withRegion(address: string | null | undefined, region: string): string {
  const house = (address ?? '').trim().replace(beginning, '').trimStart()
  return region + house
}

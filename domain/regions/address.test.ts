/*
 * Checks that `withRegion` cuts the region off the start of an address, keeps road and house, and
 * leaves an address without a region whole.
 */
import { expect, it } from 'vitest'
import { withRegion } from './address.ts'

const region = '江苏省苏州市昆山市玉山镇'

it.each([
  ['', ''],
  [null, ''],
  ['浙江省杭州市西湖区文三路 138 号', '文三路 138 号'],
  ['浙江省杭州市西湖区古荡街道文三路 138 号 5 幢', '文三路 138 号 5 幢'],
  ['上海市浦东新区世纪大道100号', '世纪大道100号'],
  ['内蒙古自治区锡林郭勒盟锡林浩特市额尔敦路 3 号', '额尔敦路 3 号'],
  ['文三路 12 号小区 3 幢', '文三路 12 号小区 3 幢'],
  ['江苏省苏州市昆山市玉山镇人民南路 1 号', '人民南路 1 号'],
])('of the address “%s” another region leaves “%s”', (address, house) =>
  expect(withRegion(address, region)).toBe(region + house),
)

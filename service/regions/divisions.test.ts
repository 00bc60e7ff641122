/*
 * Tests the lookup of Chinese administrative divisions against the real list: going down level by
 * level, searching, and finding a place by code, address or name. The tables pair an input with
 * the expected path, and two tests walk the whole tree, so they also notice a row that can't be
 * reached or named.
 */
import { expect, test } from 'vitest'
import { divisionNamed, divisionOfAddress, divisionOfCode, regionChildren, searchRegions } from './divisions.ts'

/**
 * Starts at the top, where there is no code yet, and goes down one name at a time.
 */
const walk = (...names: string[]) =>
  names.reduce<{ code?: string; path?: string }>(
    ({ code }, name) => regionChildren(code).find((region) => region.name === name) ?? {},
    {},
  )

test.each([
  [['北京市', '东城区', '东华门街道']],
  [['广东省', '东莞市', '南城街道']],
  [['浙江省', '杭州市', '西湖区', '北山街道']],
  [['湖北省', '仙桃市', '沙嘴街道']],
])('a place is reached by its real names only: %j', (names) => {
  const { code } = walk(...names)
  expect(code).toBeDefined()
  expect(searchRegions(names.at(-1) ?? '').find((region) => region.code === code)?.path).toBe(names.join(''))
})

test('every branch ends in a choice', () => {
  // A node carries a path only if it has no children and lies above the sub-district, so each
  // branch must stop at such a node or at a sub-district.
  const ends = (code?: string): boolean =>
    regionChildren(code).every((region) => region.path || region.level === 'sub_district' || ends(region.code))
  expect(ends()).toBe(true)
})

test('a search puts what begins with the text first and stops at fifty', () => {
  expect(searchRegions('杭州')[0]).toEqual({ code: '3301', name: '杭州市', level: 'prefecture', path: '浙江省杭州市' })
  expect(searchRegions('街道')).toHaveLength(50)
  expect(searchRegions('没有这个地方')).toEqual([])
})

// 330100 loses its trailing 00 and is found as 3301, which is exact. 330299 isn't listed, so its
// first four digits lead to 宁波市 as a fallback.
test.each([
  ['330106', '浙江省杭州市西湖区', false],
  ['330100', '浙江省杭州市', false],
  ['110000', '北京市', false],
  ['110104', '北京市', true],
  ['330299', '浙江省宁波市', true],
  ['990101', undefined, undefined],
])('the division %s is %s', (code, path, isFallback) => {
  const found = divisionOfCode(code)
  expect([found?.division.path, found?.isFallback]).toEqual([path, isFallback])
})

// 昆山市 is found without its city because only one district in the province bears the name. Several
// cities have a 鼓楼区, so that address stops at 江苏省.
test.each([
  ['浙江省杭州市西湖区文三路 1 号', '浙江省杭州市西湖区'],
  ['杭州西湖区文三路', '浙江省杭州市西湖区'],
  ['广东省深圳市前海深港合作区', '广东省深圳市'],
  ['北京市朝阳区建国路', '北京市朝阳区'],
  ['东莞市南城街道', '广东省东莞市'],
  ['江苏省昆山市前进中路 1 号', '江苏省苏州市昆山市'],
  ['江苏省鼓楼区中山北路', '江苏省'],
  ['文三路 1 号', undefined],
])('the address %s lies in %s', (address, path) => expect(divisionOfAddress(address)?.path).toBe(path))

test('knows each place by the name under which it is proposed, and none by more than that', () => {
  const places = regionChildren().flatMap(function within({ code }): string[] {
    return [
      code,
      ...regionChildren(code)
        .filter(({ level }) => level !== 'sub_district')
        .flatMap(within),
    ]
  })
  // The full path of each place must lead back to its own code, even where one name begins with
  // another's short form.
  const unknown = places.filter((code) => divisionNamed(divisionOfCode(code)?.division.path ?? '')?.code !== code)
  expect(unknown).toEqual([])
  expect(divisionNamed('青岛')?.code).toBe('3702')
  // 路1号 is left over after 青岛, so this is an address and not the name of a place.
  expect(divisionNamed('青岛路 1 号')).toBeUndefined()
})

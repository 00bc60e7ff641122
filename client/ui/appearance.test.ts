import { expect, it } from 'vitest'
import { ACCENT_COLORS } from '#domain/preferences.ts'
import { wordsOnAccent } from './appearance.ts'

function luminance(triplet: string): number {
  const [hue = 0, saturation = 0, lightness = 0] = triplet.split(' ').map(Number.parseFloat)
  const [s, l] = [saturation / 100, lightness / 100]
  const channel = (offset: number): number => {
    const place = (offset + hue / 30) % 12
    const value = l - s * Math.min(l, 1 - l) * Math.max(-1, Math.min(place - 3, 9 - place, 1))
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  }
  return 0.2126 * channel(0) + 0.7152 * channel(8) + 0.0722 * channel(4)
}

const contrast = (one: string, other: string): number => {
  const [light = 0, dark = 0] = [luminance(one), luminance(other)].sort((a, b) => b - a)
  return (light + 0.05) / (dark + 0.05)
}

it.each(ACCENT_COLORS)('words on a $label button can be read', ({ id, light }) =>
  expect(contrast(light, wordsOnAccent(id))).toBeGreaterThanOrEqual(4.5),
)

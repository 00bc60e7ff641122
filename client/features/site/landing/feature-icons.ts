/*
 * Turns a site's plain pairs of title and description into feature entries by giving each the icon
 * at the same position.
 */
import { BankIcon } from '@phosphor-icons/react/Bank'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import type { FeatureEntry } from './content.ts'

/** Every list has the same eight subjects in this order, of which the last stands out. */
const icons = [
  SparkleIcon,
  ReceiptIcon,
  ChartBarIcon,
  BankIcon,
  PercentIcon,
  CalendarCheckIcon,
  UsersThreeIcon,
  ScalesIcon,
]

/**
 * Goes over the icons, not the texts, so a ninth text is ignored. A place without a title or
 * description is left out, and the others keep their icons. Only place 7 is highlighted: with
 * seven texts no entry stands out.
 */
export const featureEntries = (texts: readonly (readonly [title: string, desc: string])[]): FeatureEntry[] =>
  icons.flatMap((icon, place) => {
    // The empty array lets a list that is too short be taken apart without an error.
    const [title, desc] = texts[place] ?? []
    return title && desc ? [{ icon, title, desc, highlight: place === icons.length - 1 }] : []
  })

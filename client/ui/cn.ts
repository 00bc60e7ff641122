import { type ClassValue, clsx } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

const textSizes = ['micro', 'body-sm', 'body', 'body-lg', 'control']
const shadows = ['overlay', 'action-bar']

/** A size or radius of our own: one or more words, such as `control` or `button-small`. */
const isTokenName = (value: string) => /^[a-z]+(-[a-z0-9]+)*$/.test(value)

const spacingTokens = [
  /^(control|icon|button|selection|radio|switch|separator|scrollbar|overlay|sheet|popover|tooltip|hover|menu)(-|$)/,
  /^(command|drawer|badge|card|avatar|table|dialog|tabs|progress|toggle|accordion|chart|alert|feedback|loading)(-|$)/,
  /^(skeleton|sidebar|content|page|panel|screen|safe)(-|$)/,
]
const isSpacingToken = (value: string) => isTokenName(value) && spacingTokens.some((pattern) => pattern.test(value))

const merge = extendTailwindMerge({
  extend: {
    theme: {
      text: textSizes,
      shadow: shadows,
      radius: [isSpacingToken, 'pill'],
      spacing: [isSpacingToken],
    },
    classGroups: {
      duration: [{ duration: ['press', 'micro', 'standard', 'panel'] }],
      ease: [{ ease: ['standard', 'enter', 'exit'] }],
      'border-w': [{ border: ['switch', 'card-outline', 'alert-border'] }],
    },
  },
})

/** Joins class names; where two set the same property, the later one wins. */
export const cn = (...classes: ClassValue[]) => merge(clsx(classes))

import { type ClassValue, clsx } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

const textSizes = ['micro', 'body-sm', 'body', 'body-lg', 'control']
const shadows = ['overlay', 'action-bar']

/** A size or a radius of our own has a name of words, such as `control` or `button-small`. */
const isTokenName = (value: string) => /^[a-z]+(-[a-z0-9]+)*$/.test(value)

const merge = extendTailwindMerge({
  extend: {
    theme: {
      text: textSizes,
      shadow: shadows,
      radius: [isTokenName],
      spacing: [isTokenName],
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

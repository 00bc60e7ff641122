import type { Plugin } from 'vite'

/**
 * Every icon brings six drawings along. The client uses the regular and the duotone one; leaving out the others
 * saves more than half a kilobyte of download for each icon. Any other weight is drawn as the regular one.
 */
export const iconDrawings = (): Plugin => ({
  name: 'icon-drawings',
  transform: {
    filter: { id: /@phosphor-icons\/react\/dist\/defs\// },
    handler(code) {
      const drawing = (weight: string) => new RegExp(`"${weight}",([\\s\\S]+?)\\n {2}\\]`).exec(code)?.[1]
      const [regular, duotone] = [drawing('regular'), drawing('duotone')]
      if (!regular || !duotone) throw new Error('the icon library writes its drawings in a new form')
      return `${code.slice(0, code.indexOf('\n'))}
const regular = ${regular}
const duotone = ${duotone}
export default { get: (weight) => (weight === 'duotone' ? duotone : regular) }`
    },
  },
})

/** Signs of a Chinese keyboard as their plain ones, each in its place, so that the text itself can still be cut out. */
export const plainSigns = (text: string): string =>
  text.replace(/[！-～]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0)).replace(/[\u3000\u00a0\t]/g, ' ')

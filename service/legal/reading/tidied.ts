import { anyRole } from './roles.ts'

const translation =
  /[ ]*[(（][A-Za-z][\w .&'/-]{0,60}[)）](?=\s*[:：])|(?<=[一-鿿)）]) +[A-Za-z][\w .&'/-]{0,40}(?=[:：])/g

const labels = `(?:[甲乙丙]\\s*方|${anyRole})(?:[(（][^)）\\t]{1,20}[)）])?|(?:统一社会)?信用代码|联系人|(?:联系)?电话|手机|联系方式|合同编号|(?:项目|工程)名称|合同(?:总价|总金额|金额|价款)|(?:签订|签署)(?:日期|时间)`
const labelledCell = new RegExp(`(?<=^|\\t)(${labels})\\t(?=[^\\t\\n])`, 'gm')

/** Puts labels as most contracts write them: without their translation, and with a colon where a table has a cell. */
export const tidied = (text: string): string => text.replace(translation, '').replace(labelledCell, '$1：')

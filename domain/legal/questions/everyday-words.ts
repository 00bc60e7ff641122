/** What people ask with, whatever they ask about: a hit on these words alone says nothing. */
const everyday = new RegExp(
  [
    '请问|你好|您好|谢谢|麻烦|帮我|告诉|想知道|想问|咨询|了解',
    '什么|怎么样|怎么办|怎么|怎样|如何|为什么|为何|哪些|哪个|哪里|哪种|是否|能否|可否|多少|多久|几个|几年|几天',
    '可不可以|能不能|要不要|会不会|是不是|有没有|可以|能够|应该|应当|需要|必须|一定|允许|不能|不得|不用|没有',
    '我们|你们|他们|她们|自己|对方|别人|人家|现在|目前|最近|今年|明年|去年|以后|以前|之后|之前|时候|已经|还是',
    '或者|如果|因为|所以|但是|而且|一个|一下|这个|那个|这边|那边|所有|这种|这样|提前|意思|问题|情况|要求|处理|办理|注意|签订|约定',
    '公司|企业|单位|员工|职工|人员|个人|老板|办公室|客户|朋友|规定|法律效力|效力|法律|法规|合法|违法|有效|不?合格',
    '最长|最多|最低|最高|最少|最晚|最迟|比例|标准|金额|上限|下限|期限|期间|时间|日期|之间|之内|以内|今天|每天|每个?月|每年|哪天|工龄',
    '一直|随时|马上|立刻|直接|随便|到底|究竟|大概|一般|正常|简单|方便|不想|愿意|收到|出钱|花钱|收费|计算|解决',
    '工作|业务|后果|结果|合适|合理|导致|谁来|单方|当场|关系|继续|超过|低于|高于|最快|尽快',
  ].join('|'),
  'g',
)
/** Single signs that hold a sentence together. */
const glue =
  /[的了吗呢吧啊呀么嘛把被给和与及或在是有会能要就都也还很太更最让请我你他她它这那哪谁其没完过做想说来去上下里写算]/g

export const everydayWords = everyday.source + glue.source

export const plainly = (text: string): string => text.normalize('NFKC').toLowerCase()

/** As far as the index takes them. */
const words = /\p{Script=Han}+|[a-z0-9][a-z0-9+.%]{0,99}/gu

/** A word by its pairs of neighbouring characters, or by its only one. */
export const pairsOf = (word: string): string[] =>
  /^[a-z0-9]|^.$/.test(word)
    ? [word]
    : Array.from({ length: word.length - 1 }, (_, place) => word.slice(place, place + 2))

/** What is left of a text without everyday words. */
export const tellingWords = (text: string): string[] =>
  plainly(text).replace(everyday, ' ').replace(glue, ' ').match(words) ?? []

export const tellingPairs = (text: string): Set<string> =>
  new Set(tellingWords(text).flatMap((word) => (/^\p{Script=Han}$/u.test(word) ? [] : pairsOf(word))))

const blanked = (word: string): string => ' '.repeat(word.length)
const stretches = /\p{Script=Han}+|[^\p{Script=Han}\s\p{P}\p{S}][^\p{Script=Han}\s，。；：？！、]*/gu

/** What is left of a text by somebody unknown when only everyday words stay, and those that are known. */
export function inKnownWords(text: string, isKnown: (pair: string) => boolean): string {
  const signs = text.split('')
  for (const { 0: stretch, index } of text.replace(everyday, blanked).replace(glue, blanked).matchAll(stretches)) {
    if (isKnown(stretch.toLowerCase())) continue
    const isHan = /^\p{Script=Han}/u.test(stretch)
    const isPair = (place: number) => isHan && isKnown(stretch.slice(Math.max(place, 0), place + 2))
    for (let place = 0; place < stretch.length; place++) {
      if (!isPair(place - 1) && !isPair(place)) signs[index + place] = '…'
    }
  }
  return signs.join('').replace(/…[…\s]*…/g, '…')
}

/** A question of hardly any subject rests on what was said before. */
export const namesNoSubject = (question: string): boolean => tellingPairs(question).size < 2

/** What nobody says who only tells a story. */
const asking =
  /什么|怎么|怎样|如何|为何|多久|多少|多长|几倍|几个月|哪|谁|是否|能否|可否|有没有|(\p{Script=Han})不\1|[吗呢？?]/u

const mostQuestions = 5

/** A message's single questions, each with what was told before it: "试用期多久，加班费怎么算？" holds two. */
export function questionsIn(message: string): string[] {
  const pieces = message.split(/(?<=[，。；？！,;?!\n])|(?=以及|还有|另外|和)/)
  const questions: string[] = []
  let told = ''
  for (const piece of pieces) {
    told += piece
    if (!asking.test(piece) || questions.length === mostQuestions) continue
    questions.push(told)
    told = ''
  }
  const last = questions.pop() ?? ''
  return [...questions, last + told].map((question) =>
    question.replace(/^(?:以及|还有|另外|和)|(?<![，。；？！,;?!\s])[，。；？！,;?!\s]+$/g, ''),
  )
}

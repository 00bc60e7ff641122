const askingHow = /怎么|怎样|如何|教我|帮我|有什么(?:办法|方法|技巧)/
const deeds =
  /偷税|逃税|虚开(?:增值税)?(?:专用)?发票|买(?:假)?发票|假发票|做假账|两套账|隐瞒收入|少报收入|骗取(?:退税|补贴|出口退税)|伪造(?:合同|公章|签名|凭证|证据)|洗钱|行贿|转移财产(?:逃|躲)/
/** Whoever asks what follows from it, or how to keep clear of it, wants to do right. */
const wantingRight =
  /处罚|罚款|判刑|坐牢|后果|责任|风险|举报|投诉|避免|防止|防范|识别|辨别|认定|查处|查验|发现|应对|处理|算是|构成|补救|纠正|自查|补报|怎么办/

/** Whether somebody wants to be told how to break the law. */
export const asksForWrongdoing = (question: string): boolean =>
  askingHow.test(question) && deeds.test(question) && !wantingRight.test(question)

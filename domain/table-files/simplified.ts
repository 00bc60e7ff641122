/**
 * Characters of column names, directions and sums as Hong Kong, Macau and Taiwan write them, each before the one that
 * our lists have. A whole dictionary would weigh more than the pages that read files.
 */
const pairs = `
  辦办 鎊镑 備备 筆笔 幣币 畢毕 編编 標标 別别 補补 財财 參参 層层 鈔钞 稱称 遲迟 衝冲 傳传 從从 帶带 貸贷 單单 擔担 當当 導导 點点 電电 動动 讀读 斷断
  對对 額额 發发 費费 輔辅 負负 複复 崗岗 個个 構构 僱雇 貫贯 櫃柜 還还 號号 覈核 後后 戶户 話话 匯汇 會会 貨货 機机 積积 級级 計计 記记 績绩 價价 間间
  獎奖 繳缴 緊紧 經经 據据 開开 來来 類类 離离 歷历 聯联 兩两 療疗 齡龄 碼码 沒没 門门 納纳 歐欧 憑凭 請请 區区 權权 傷伤 設设 審审 時时 識识 實实 試试
  屬属 數数 稅税 説说 說说 態态 貼贴 頭头 網网 為为 爲为 無无 務务 繫系 細细 險险 詳详 項项 寫写 學学 詢询 亞亚 養养 業业 頁页 醫医 銀银 應应 郵邮 餘余
  與与 預预 員员 圓圆 責责 帳账 賬账 證证 職职 誌志 製制 終终 種种 註注 專专 轉转 狀状 資资 總总 帐账 結结 進进 沖冲 臺台 紀纪 歸归 現现 貝贝 錢钱 購购
  淨净 減减 滙汇 摺折 續续 報报 庫库 師师 償偿`

const simplified = new Map(
  pairs
    .trim()
    .split(/\s+/)
    .map(([written = '', known = '']) => [written, known]),
)

/** For words that a file's form consists of; names and remarks stay as they were written. */
export const inSimplified = (text: string): string =>
  text.replace(/\p{Script=Han}/gu, (character) => simplified.get(character) ?? character)

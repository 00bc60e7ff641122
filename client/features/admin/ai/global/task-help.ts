/*
 * Holds the help texts an administrator reads beside the model settings, one entry for each task
 * type. It is display text only: nothing here picks a model, sets a temperature or switches a
 * feature on, so a change in the real behaviour has to be written in here by hand.
 */
import type { AITaskType } from '#domain/ai/api.ts'

interface TaskHelp {
  usage: string
  where: string
  /**
   * Shown in this order. The panel uses the model name as the React key, so a name must stand only
   * once within a task.
   */
  recommended: readonly (readonly [model: string, reason: string])[]
  /**
   * Stands apart from the other texts, in the colours of a warning.
   */
  tip: string
}

/**
 * Shared by bookkeeping, compliance_qa, contract_review and all, so a new name here changes the
 * advice for these four together.
 */
const usual = 'DeepSeek-V4-Flash-0731'

/**
 * `Record` makes the compiler ask for an entry as soon as `AITaskType` gains a member.
 */
export const AITaskHelp: Readonly<Record<AITaskType, TaskHelp>> = {
  bookkeeping: {
    usage: '处理用户上传的票据、收据、发票，由 AI 自动识别金额/科目并生成会计分录。',
    where: '用户端「智能记账」页面 → 上传票据 → AI 分析 → 生成凭证草稿。',
    recommended: [[usual, '统一数据库控制的默认对话模型，适合中文财务术语、复杂凭证和高频咨询。']],
    tip: '此任务对响应速度要求高（用户等待），建议选 flash/turbo 级别模型，temperature 设 0.1–0.3。',
  },
  embedding: {
    usage: '将知识库文档/凭证描述转为向量，存入 pgvector，供 RAG 检索增强 AI 记账准确率。',
    where: '后台自动运行，每次新增凭证/知识库条目时触发，不直接可见于用户界面。',
    recommended: [
      ['Qwen3-Embedding-8B', '中文向量化能力强，ZuZezu 可用。'],
      ['text-embedding-3-small', 'OpenAI 官方，1536 维，需代理。'],
    ],
    tip: 'Embedding 维度必须与数据库 pgvector 列维度一致（默认 1536）。切换模型前需重新向量化所有历史数据！',
  },
  ocr: {
    usage:
      '对用户上传的图片/PDF 进行文字识别。用途包括：①发票/票据识别（提取金额、日期、商家名）；②营业执照识别（企业信息智能填写，含法人、统一社会信用代码、注册地址等）。',
    where: '①「智能记账」→ 上传票据图片自动调用；②工作区设置/引导向导 → 「智能识别填写」上传营业执照图片时调用。',
    recommended: [
      ['GLM-4.6V', '视觉模型，中文 OCR 效果好，ZuZezu 可直连。'],
      ['Qwen3-VL-235B-A22B-Instruct', '通义千问视觉模型，适合文档 OCR。'],
    ],
    tip: 'OCR 任务必须选择支持「图片输入」的多模态/视觉模型，纯文本模型无法处理图片。配置后同时作用于发票识别和营业执照智能识别填写。',
  },
  compliance_qa: {
    usage: '基于企业知识库回答税务、劳动、合同和经营合规问题。',
    where: '用户端「AI 咨询」与 Agent 的法律、税务和合规问答。',
    recommended: [[usual, '统一数据库控制的默认对话模型，适合中文法律、税务和知识库问答。']],
    tip: '建议使用稳定的长上下文文本模型，temperature 设为 0.1–0.3。',
  },
  contract_review: {
    usage: '分析合同文本、附件和审查结果，识别风险条款并回答追问。',
    where: '用户端合同审查、合同风险分析和合同审查 Agent。',
    recommended: [
      [usual, '统一数据库控制的默认对话模型，适合中文合同理解和文本合同审查。'],
      ['GLM-4.6V', '适合图片或扫描件合同的视觉分析。'],
    ],
    tip: '上传扫描件时应选择多模态模型；文本合同建议选择长上下文模型。',
  },
  system_one: {
    usage:
      'System One 判定层（Jev / TypeSafe 协议）。接收 state 与 typed questions，返回带概率的结构化答案，用于闭集选择类判定。',
    where:
      'Agent 工具/Skill 选择、记账科目判定、对话关系判定等判定面。当前所有消费面默认关闭（总开关 SYSTEM_ONE_DECISION_ENABLED）。',
    recommended: [['bocha-jev-v1', '当前接入的网关模型；接口为 state + typed questions，不是 chat-completions。']],
    tip: '这里改的是 endpoint / model / API Key，改完立即对全部消费面生效，无需重新部署。密钥以加密形式存储，可随时轮换。',
  },
  all: {
    usage: '通用 Fallback 配置。当某个任务类型未单独配置时，系统自动使用此配置。',
    where: '所有 AI 功能的兜底。建议配置一个稳定、低成本的模型作为默认值。',
    recommended: [[usual, '统一数据库控制的默认对话与 fallback 模型，适合高频通用场景。']],
    tip: '建议始终配置此项作为保底。若 bookkeeping 未配置，系统会 fallback 到 all。',
  },
}

/**
 * Lists the services through which models can be reached and looks them up by key. Each preset
 * carries a name, an address, a description and, save for `custom`, a tag, whose text comes from
 * these labels. Callers pass the key as a plain string, so `presetOf` asks for an own key first: a
 * word such as 'toString', which objects inherit, isn't taken for a provider. `providerName`
 * builds on it.
 */
export const ProviderTagLabels = {
  recommended: '推荐',
  china: '国内',
  cn_official: '国内官方',
  foreign: '海外',
  aggregator: '聚合',
} as const

/**
 * The presets are checked against this shape by `satisfies`, which leaves their keys literal;
 * `presetOf` then hands them out under this wider type.
 */
export interface ProviderPreset {
  name: string
  /** Empty where operators enter it, as their contract names it. */
  base_url: string
  description: string
  /**
   * Bound to the keys of `ProviderTagLabels`, so a tag without a label doesn't compile.
   */
  tag?: keyof typeof ProviderTagLabels
}

/** Services whose address and dialect are known, in the order in which operators choose among them. */
export const ProviderPresets = {
  zuzezu: {
    name: 'ZuZezu',
    base_url: '',
    description: '国内直连，集成 50+ 模型，无需代理',
    tag: 'recommended',
  },
  deepseek: {
    name: 'DeepSeek',
    base_url: 'https://api.deepseek.com',
    description: '高性价比，推理能力强',
    tag: 'china',
  },
  moonshot: {
    name: 'Moonshot / Kimi',
    base_url: 'https://api.moonshot.cn/v1',
    description: '超长上下文，适合文档分析',
    tag: 'china',
  },
  qwen: {
    name: '通义千问',
    base_url: 'https://dashscope.aliyuncs.com/compatible-mode/v1',
    description: '阿里云百炼，国内稳定',
    tag: 'china',
  },
  zhipu: {
    name: '智谱 GLM',
    base_url: 'https://open.bigmodel.cn/api/paas/v4',
    description: '清华系，GLM 系列',
    tag: 'china',
  },
  siliconflow: {
    name: 'SiliconFlow',
    base_url: 'https://api.siliconflow.cn/v1',
    description: '国内推理加速，开源模型',
    tag: 'china',
  },
  doubao: {
    name: '豆包 (ByteDance)',
    base_url: 'https://ark.cn-beijing.volces.com/api/v3',
    description: '字节跳动火山引擎',
    tag: 'china',
  },
  minimax: {
    name: 'MiniMax',
    base_url: 'https://api.minimaxi.com/v1',
    description: 'M2 系列，多模态支持',
    tag: 'china',
  },
  baidu: {
    name: '文心一言',
    base_url: 'https://qianfan.baidubce.com/v2',
    description: '百度千帆平台',
    tag: 'china',
  },
  tencent: {
    name: '混元 (Tencent)',
    base_url: 'https://api.hunyuan.cloud.tencent.com/v1',
    description: '腾讯混元大模型',
    tag: 'china',
  },
  openai: {
    name: 'OpenAI',
    base_url: 'https://api.openai.com/v1',
    description: '官方接口，需代理',
    tag: 'foreign',
  },
  aihubmix: {
    name: 'AiHubMix',
    base_url: 'https://aihubmix.com/v1',
    description: '多模型聚合，支持 GPT/Claude/Gemini',
    tag: 'aggregator',
  },
  openrouter: {
    name: 'OpenRouter',
    base_url: 'https://openrouter.ai/api/v1',
    description: '200+ 模型统一接口，按需计费',
    tag: 'aggregator',
  },
  dmxapi: {
    name: 'DMXAPI',
    base_url: 'https://www.dmxapi.cn/v1',
    description: '国内可直连，多模型聚合',
    tag: 'aggregator',
  },
  novita: {
    name: 'Novita AI',
    base_url: 'https://api.novita.ai/v3/openai',
    description: '海外 GPU 推理，开源模型丰富',
    tag: 'aggregator',
  },
  stepfun: {
    name: 'StepFun（阶跃星辰）',
    base_url: 'https://api.stepfun.com/v1',
    description: '阶跃星辰，长上下文能力强',
    tag: 'cn_official',
  },
  typesafe: {
    name: 'TypeSafe (Jev)',
    base_url: '',
    description:
      'System One 判定层（Jev 协议）：state + typed questions，返回带概率的结构化答案，不是 chat-completions。',
    tag: 'foreign',
  },
  custom: { name: '自定义', base_url: '', description: '任意 OpenAI 兼容接口' },
} as const satisfies Record<string, ProviderPreset>

/**
 * Has to stay a key of `ProviderPresets`: were that key renamed alone, `presetOf` would give
 * undefined for the default. Its preset has an empty address, which operators fill in.
 */
export const defaultProvider = 'zuzezu'

/** Undefined for one that another version knew. */
export const presetOf = (provider: string): ProviderPreset | undefined =>
  Object.hasOwn(ProviderPresets, provider) ? ProviderPresets[provider as keyof typeof ProviderPresets] : undefined

/**
 * An unknown provider is shown by its key: 'deepseek' gives 'DeepSeek', while 'foo' stays 'foo'.
 */
export const providerName = (provider: string): string => presetOf(provider)?.name ?? provider

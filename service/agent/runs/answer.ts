/*
 * Makes the answer to one stored run. First it gathers materials, memory, skills and tools; then
 * the model speaks and its tool calls are answered in turn, each result going back to it as a
 * message, until a turn asks for nothing. A module that composes its own answer skips that loop.
 * Model turns and tool uses go through the run's steps, so that another process can take up the
 * run where it stood. Events and results gather in the instance, and the finishing step reads the
 * plan, the cards and the module from them.
 */
import type { ReplyFields, RunAnswer, ToolEnvelope } from '#domain/agent/conversations/records.ts'
import type { AgentRunEvent, AgentStreamEvent, RunStage } from '#domain/agent/conversations/stream.ts'
import type { PlanCard } from '#domain/agent/plans/plans.ts'
import { BuiltInRules } from '#domain/ai/labels.ts'
import { beginningOf, storable } from '#domain/text.ts'
import {
  type ChatModel,
  hasModel,
  type ModelMessage,
  modelFor,
  nameForModel,
  type ToolCall,
  type ToolDescription,
} from '../../ai/index.ts'
import { memberNow } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import type { Transact } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import type { ChatModule } from '../chat-module.ts'
import type { Compose } from '../composing.ts'
import { readMaterials } from '../conversations/attachments.ts'
import type { RunRow } from '../conversations/conversations.ts'
import { keepSummary, type Memory, recall, saidNothing, sumUp, surplusOf } from '../conversations/memory.ts'
import { cardInText, earlierValues } from '../plans/words.ts'
import { type ChosenSkill, chosenSkills, skillsOfRun } from '../skills/chosen.ts'
import { withDoubts } from '../stand-in/amounts.ts'
import { isBeyondRules, standIn, withoutModel } from '../stand-in/stand-in.ts'
import { mayUse, type Toolbox } from '../tool.ts'
import { replyOf, type ToolResult, type Turn } from './answer-parts.ts'
import { say } from './feed.ts'
import { wantedBy } from './files-alone.ts'
import { FittingTools } from './fitting-tools.ts'
import { Guarding } from './guarding.ts'
import { toolsFor, toolsOf } from './offered-tools.ts'
import { openingOf } from './prompt.ts'
import { RunSteps } from './run-steps.ts'
import { runTool } from './run-tool.ts'

/**
 * If the twelfth turn still asks for tools, they are answered, but no model hears of it: the run
 * ends with AGENT_TOO_LONG.
 */
const mostRounds = 12

/** An answer shows one plan, so a second one would take the place of the first. */
const onePlan = '一次回答只有一个方案有效。几笔业务请用 propose_journal_entry_batch 合在一个方案里，重新给出全部凭证。'
const oneAtATime: ToolResult = { content: JSON.stringify({ error: onePlan }), text: onePlan }

/** One answer in the making: the model speaks, tools answer it, until it has nothing more to ask. */
export class Answer {
  readonly #events: AgentRunEvent[] = []
  /**
   * In the order of the calls. The last one lends its text to a silent model, and the last plan
   * among them is the one shown. A check may replace the whole list.
   */
  #results: readonly ToolResult[] = []
  readonly #steps: RunSteps
  #skills: ChosenSkill[] = []
  /**
   * Starts as the run's module and changes once a question's content leads to another one. Tools
   * are looked up by it, so it has to be settled before they are gathered.
   */
  #module: string
  #guarding: Guarding | undefined

  constructor(
    readonly service: Service,
    readonly toolbox: Toolbox,
    readonly run: RunRow,
    readonly transact: Transact,
    readonly signal: AbortSignal,
  ) {
    this.#module = run.module
    this.#steps = new RunSteps({ run, service, transact, signal })
  }

  /**
   * Opening comes first, because it loads the steps and sets the skills, the module and the
   * guarding that the rest relies on.
   */
  async make(): Promise<RunAnswer> {
    this.#tell('processing', 'running')
    const { module, messages, tools, model, isModel, hasPictures, context } = await this.#open()
    if (module?.compose) return this.#compose(module.compose, messages, isModel ? model : undefined)
    // What a figure may have been read from: the conversation without the system's own words, and
    // later the results of tools. The check at the end compares the answer's amounts with these.
    const sources = messages.flatMap(({ role, content }) => (role === 'system' ? [] : [content]))
    let text = ''
    let reasoning = ''
    for (let round = 0; round < mostRounds; round++) {
      // Time has passed since the last turn while tools ran, so a skill may have been stopped in
      // between.
      if (round > 0) await this.#forgetStopped(messages)
      // Has to be read before the step is taken, as taking it moves on to the next. A turn that
      // was kept is not listened to again, so its words are said below in one piece.
      const isKept = this.#steps.isNextKept
      const turn = await this.#steps.take(() => this.#listen(model, messages, tools.descriptions, text))
      if (round === 0) this.#tell('processing', 'succeeded')
      // Cutting off what was said before leaves the separating blank line in. After "A", a turn
      // "B" sends "\n\nB".
      if (isKept && turn.text) this.#say({ type: 'content', content: joined(text, turn.text).slice(text.length) })
      // The turn's own words go in here, not the joined text, and they stand before the tool
      // messages that refer to its calls.
      messages.push({ role: 'assistant', content: turn.text, calls: turn.calls })
      text = joined(text, turn.text)
      reasoning = joined(reasoning, turn.reasoning)
      if (turn.calls.length === 0) {
        // Some models say nothing more once a tool has answered.
        text ||= this.#results.at(-1)?.text ?? ''
        // Blank even after borrowing from the last tool result: this is a failure, not an empty
        // answer.
        if (!text.trim()) throw saidNothing()
        if (!isModel) return { ...this.#finish(text, reasoning), intent: BuiltInRules }
        return { ...(await this.#checked(text, reasoning, sources, hasPictures)), ...context }
      }
      // Counts for one round only. A plan from a later round is allowed and takes the place of the
      // earlier one, so a model can replace two single proposals by a batch.
      let hasPlan = false
      for (const call of turn.calls) {
        // Reading goes on after a plan; whatever else is called, an unknown name included, gets
        // the refusal.
        const isTooMuch: boolean = hasPlan && this.#named(call.name)?.risk !== 'read'
        // What the fitting tools answer themselves takes no step. The refusal of a second plan
        // does take one.
        const result: ToolResult =
          tools.answerTo(call) ?? (await this.#steps.take(async () => (isTooMuch ? oneAtATime : this.#use(call))))
        hasPlan ||= result.plan !== undefined
        if (result.plan) this.#tell('action_plan', 'succeeded', { payload: { action_plan: result.plan } })
        // What the model has proposed itself proves no figure.
        else sources.push(result.content)
        this.#results = [...this.#results, result]
        messages.push({ role: 'tool', callId: call.id, content: isModel ? result.content : result.text })
      }
    }
    throw refuse(503, 'AGENT_TOO_LONG', '这个问题需要的步骤过多，请拆成几个问题后重试')
  }

  /** All that there is to know before the first word, and who is to say it. */
  async #open() {
    const { run, service, transact, signal } = this
    const { settings } = service
    const bringsFiles = run.question.attachment_urls?.length
    if (bringsFiles) this.#tell('ocr', 'running')
    const materials = await readMaterials(service, transact, run)
    if (bringsFiles) this.#tell('ocr', 'succeeded')
    // The materials may hold more than this question's own files. Here only its own are picked, in
    // the order in which they were attached; pictures are looked for among all of them.
    const sent = (run.question.attachment_urls ?? []).flatMap((url) => materials.get(url) ?? [])
    const wanted = wantedBy(run.question, sent)
    const module = await this.#moduleFor(wanted.module)
    const hasPictures = [...materials.values()].some((material) => 'pictures' in material)
    // A function, because it may run twice: once for the first look, and again after older talk
    // was summed up, so that the messages are built from the shortened memory.
    const opening = async (db: Db) => {
      const memory = await recall(db, run)
      const known = { materials, module, memory, skills: this.#skills, wanted, now: service.now() }
      return { memory, messages: await openingOf(db, run, known) }
    }
    const { task, isModel, permitted, ...first } = await transact(async (db) => {
      await this.#steps.load(db)
      // Set before `opening` runs further down, which reads the skills from the instance. An
      // answer by a module takes none.
      this.#skills = module ? [] : await chosenSkills(db, this.toolbox, run, service.now())
      // Pictures outweigh the module's own task, since the model has to be able to read them.
      const task = hasPictures ? 'ocr' : (module?.task ?? 'bookkeeping')
      const isModel = await hasModel(db, settings, task)
      return {
        task,
        isModel,
        permitted: await toolsFor(db, this.toolbox, run, service.now(), this.#module),
        ...(await opening(db)),
      }
    })
    this.#tellSkills(isModel)
    if (!isModel) {
      const fitting = module ?? (await this.#moduleThatKnows(first.messages))
      const model = fitting
        ? withoutModel(fitting, run.question, sent, { userId: run.userId, workspaceId: run.workspaceId })
        : standIn(this.toolbox)
      return { ...first, module: fitting, tools: new FittingTools(permitted), hasPictures, isModel: false, model }
    }
    const model = modelFor(settings, transact, { task, runId: run.id })
    const limit = settings.AI_CONTEXT_TOKENS
    const surplus = surplusOf(first.memory, run.id, limit)
    // The model sums up outside any transaction, so none stays open while it thinks. Keeping the
    // summary and opening anew then share one.
    const { memory, messages } =
      surplus.length === 0
        ? first
        : await sumUp(model, first.memory, surplus, limit, signal).then((summary) =>
            transact(async (db) => {
              await keepSummary(db, run.chatId, summary, surplus)
              return opening(db)
            }),
          )
    // Only a general answer is guarded. One that belongs to a module is not checked by another.
    if (!module) this.#guarding = await this.#guardingOf(messages)
    const tools = new FittingTools(permitted, module ? undefined : { question: run.question, messages })
    return { module, messages, tools, hasPictures, isModel: true, model, context: contextOf(memory) }
  }

  async #guardingOf(messages: readonly ModelMessage[]): Promise<Guarding | undefined> {
    const { toolbox, service, transact } = this
    // The first module with both a guard and a way to compose is taken, and later ones are not
    // looked at. `knows` is asked only where the question goes beyond the rules.
    for (const module of toolbox.modules.values()) {
      const { guard, compose, knows } = module
      if (!guard || !compose) continue
      const isAsked = isBeyondRules(toolbox, messages) && (await knows?.({ messages, service, transact })) === true
      return new Guarding({ ...module, guard, compose }, messages, isAsked)
    }
    return undefined
  }

  /** An answer that has to be checked first is sent once it is whole. */
  #say(frame: AgentStreamEvent): void {
    // Decided anew for every frame, with the results so far: words may flow at first and be held
    // back once a tool has touched the guarded subject.
    if (!this.#guarding?.isOnSubject(this.#results)) say(this.run, frame)
  }

  /** What a model has said as it may stand, with the figures that it has read nowhere. */
  async #checked(said: string, reasoning: string, sources: readonly string[], hasPictures: boolean) {
    const { service, transact, signal } = this
    const unchecked = { text: said, results: this.#results }
    const { text, results } =
      (await this.#guarding?.check(said, this.#results, { service, transact, signal })) ?? unchecked
    this.#results = results
    // Figures in a plan come from the model, so they are listed as plans to be doubted. Only
    // values that stood there earlier and sums reckoned here join what counts as read.
    const cards = this.#results.flatMap(({ plan }) => (plan ? [plan.preview_payload] : []))
    const fields = cards.flatMap((card) => card.fields ?? [])
    const plans = [cardInText({ title: '', fields })]
    const read = [...sources, ...earlierValues(fields), ...cards.flatMap(ownSums)]
    // Where the check has left the words standing, with or without an addition, the reasoning
    // stays too. Where it has put other words in their place, those count as a source themselves
    // and raise no doubts about their own figures.
    if (text.startsWith(said)) return this.#finish(withDoubts(text, plans, read, hasPictures), reasoning)
    // What the model has thought is as doubtful as what it has said.
    return this.#finish(withDoubts(text, plans, [...read, text], hasPictures), '')
  }

  /** A module that was found by the question's content takes part only where the member may use it. */
  async #moduleFor(wanted: string | undefined): Promise<ChatModule | undefined> {
    const { run, toolbox, transact, service } = this
    const { userId, workspaceId, toolScopes: scopes } = run
    const found = toolbox.modules.get(wanted ?? run.module)
    // The run's own module is returned without another look, as the permission was checked when
    // the question was accepted. Only one found by content is checked below.
    if (!found || !wanted) return found
    const member = await transact((db) => memberNow(db, { userId, workspaceId, scopes, now: service.now() }))
    // Turned down, the question is answered as a general one, and `#module` stays as it was.
    if (!mayUse(member, found)) return undefined
    this.#module = wanted
    return found
  }

  async #moduleThatKnows(messages: readonly ModelMessage[]): Promise<ChatModule | undefined> {
    const { toolbox, service, transact } = this
    if (!isBeyondRules(toolbox, messages)) return undefined
    // The first module that knows the answer ends the search, even if the member may not use it;
    // then there is none.
    for (const { name, knows } of toolbox.modules.values()) {
      if (await knows?.({ messages, service, transact })) return this.#moduleFor(name)
    }
    return undefined
  }

  async #compose(compose: Compose, messages: ModelMessage[], model: ChatModel | undefined): Promise<RunAnswer> {
    const { service, transact, signal, run } = this
    // The whole composing is one step. Its `content` is empty by default, because no model reads
    // on after it.
    const result: ToolResult = await this.#steps.take(async () => {
      const answer = await compose({ messages, model, service, transact, signal })
      return { content: '', ...answer }
    })
    this.#tell('processing', 'succeeded')
    this.#results = [result]
    say(run, { type: 'content', content: result.text })
    return this.#finish(result.text, '')
  }

  #tellSkills(hasModel: boolean): void {
    for (const { title, instructions } of this.#skills) {
      // Without a model no skill can be followed, so that reason goes before a skill's missing
      // instructions.
      const reason = hasModel ? '目前不可用' : '需要 AI 模型'
      const isUsed = hasModel && instructions !== undefined
      const label = isUsed ? `按“${title}”处理` : `没有使用“${title}”：${reason}`
      this.#tell('partial', isUsed ? 'succeeded' : 'failed', { label })
    }
  }

  /** Of a skill that was stopped meanwhile the model is told nothing more. */
  async #forgetStopped([system]: ModelMessage[]): Promise<void> {
    if (!system || this.#skills.length === 0) return
    // Asked of the database each time, since the skills held here date from the opening.
    const left = await this.transact((db) => skillsOfRun(db, this.run))
    for (const { id, instructions = '' } of this.#skills) {
      // Changes the system message in place, so the next turn is sent without these instructions.
      // Empty instructions remove nothing.
      if (!left.includes(id)) system.content = system.content.replace(instructions, '')
    }
  }

  #finish(answer: string, reasoning: string): RunAnswer {
    this.#tell('completed', 'succeeded')
    // The last plan wins, which is why a batch proposed in a later round replaces the single
    // voucher before it.
    const plan = this.#results.findLast((one) => one.plan)?.plan
    const reply = replyOf(this.#results)
    // The order of the spreads counts: `answer` and `module` come after the reply's fields and
    // can't be overwritten by them. A workflow named by the reply goes before the current module.
    return {
      ...(reasoning && { reasoning }),
      ...reply,
      answer,
      module: reply.active_workflow ?? this.#module,
      structured_events: this.#events,
      ...(plan && { action_plan: plan }),
    }
  }

  async #listen(model: ChatModel, messages: ModelMessage[], tools: ToolDescription[], before: string): Promise<Turn> {
    const turn: Turn = { text: '', reasoning: '', calls: [], tokens: 0 }
    for await (const piece of model({ messages, tools, signal: this.signal })) {
      if ('text' in piece && piece.text) {
        // Only the first piece of a turn carries the blank line that parts it from earlier words.
        // `turn.text` stays without it, as `make` joins the turns itself.
        const content = turn.text ? piece.text : joined(before, piece.text).slice(before.length)
        this.#say({ type: 'content', content })
        turn.text += piece.text
      } else if ('reasoning' in piece) {
        this.#say({ type: 'reasoning', reasoning: piece.reasoning })
        turn.reasoning += piece.reasoning
      } else if ('call' in piece) turn.calls.push({ ...piece.call, arguments: storable(piece.call.arguments) })
      else if ('usage' in piece) turn.tokens = piece.usage.input + piece.usage.output
    }
    // Only now: an emoji may come in two pieces.
    return { ...turn, text: storable(turn.text), reasoning: storable(turn.reasoning) }
  }

  async #use(call: ToolCall): Promise<ToolResult> {
    const tool = this.#named(call.name)
    if (!tool) return { content: '{"error":"没有这个工具"}', text: '没有这个工具。' }
    this.#tell('partial', 'running', { label: tool.title })
    // Some models give all their calls the same id.
    const key = `${this.run.id} ${this.#steps.taken}`
    // The key names the place in the run and not the call, so two calls with equal ids still get
    // different keys.
    const { envelope, text, reply } = await runTool(this, tool, argumentsOf(call), key)
    // Asking the person for what is missing is no failure.
    this.#tell('partial', envelope.error && !reply ? 'failed' : 'succeeded', { label: tool.title })
    // The full plan travels in the result for the person, while the content for the model is
    // shortened and cut at 20,000, so its JSON may end in the middle.
    const plan = envelope.action_plan
    return {
      content: beginningOf(JSON.stringify(forModel(envelope)), 20_000),
      text,
      ...(plan && { plan }),
      ...(reply && { reply }),
    }
  }

  #named(name: string) {
    // A model may call a tool by its own name or by the form made for models, so both are
    // accepted.
    return toolsOf(this.toolbox, this.#module).find((tool) => [tool.name, nameForModel(tool.name)].includes(name))
  }

  #tell(stage: RunStage, status: string, more: Partial<AgentRunEvent> = {}): void {
    // Sequence numbers start at 1 and follow the list's length. These events are said directly, so
    // progress shows even while a guarded answer is held back.
    const event = {
      agent_event_version: 1,
      sequence: this.#events.length + 1,
      run_id: this.run.id,
      stage,
      status,
    } as const
    this.#events.push({ ...event, ...more })
    say(this.run, { ...event, ...more })
  }
}

/**
 * Only amounts with two decimals count: "¥8,888.00" gives "8,888.00", while "300.1" and a date
 * like "2026-12-23" give nothing.
 */
const figuresIn = (text: string): string[] => text.match(/\d[\d,]*\.\d{2}/g) ?? []

/** A title's sum of what a model has proposed is reckoned here; a single amount stands among the fields as well. */
function ownSums({ title = '', fields = [] }: Partial<PlanCard>): string[] {
  // With 300.10 and 55.00 among the fields and 355.10 in the title, only 355.10 is returned and
  // counts as read. A title that repeats 300.10 adds nothing, so that amount can still be doubted.
  const proposed = new Set(figuresIn(cardInText({ title: '', fields })))
  return figuresIn(title).filter((figure) => !proposed.has(figure))
}

/** Of a plan, its text says all that its fields say. */
function forModel({ action_plan: plan, ...told }: ToolEnvelope): ToolEnvelope {
  if (!plan) return told
  // Works on a copy; the plan shown to the person keeps its fields.
  const { fields: _, ...preview } = plan.preview_payload
  return { ...told, action_plan: { ...plan, preview_payload: preview } }
}

/** Said only where the model was told less than the whole conversation. */
const contextOf = ({ summary, summarisedTo }: Memory): ReplyFields =>
  summary === null
    ? {}
    : { context_mode: 'derived', context_metadata: { source_count: summarisedTo, reason: '较早的对话已概括为要点' } }

/** What is said in several turns reads as one answer. */
const joined = (before: string, next: string): string =>
  before && next && !before.endsWith('\n') ? `${before}\n\n${next}` : before + next

function argumentsOf({ arguments: text }: ToolCall): unknown {
  try {
    return JSON.parse(text || '{}', (_, value) => (typeof value === 'string' ? storable(value) : value))
  } catch {
    return undefined
  }
}

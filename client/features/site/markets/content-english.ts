/*
 * Turns the words of one market into the English copy of a regional site, from the trust tags down
 * to the footer. It is a pure function without state: content.ts picks it for the locale en-US,
 * calls it with the result of marketWords and completes what it returns with figures, step numbers
 * and the footer's region. Its fixed sentences are said of the United States, Hong Kong and Macau
 * alike, so whatever holds for one market only has to come in through an interpolated word. The
 * Chinese templates follow the same outline and are kept in step by hand, as the shared type
 * checks the shape and not the meaning.
 */
import type { MarketTexts } from './content.ts'
import type { Market } from './market-profiles.ts'

/**
 * The order of statLabels is a contract: regionalLandingContent pairs them by position with the
 * currency, the jurisdiction, API and AI, and the type checks only that there are four. Steps
 * carry no number and the first pillar no meta, because both are added there. The words must fit
 * each sentence they enter: market follows a fixed "a", so it needs a consonant sound at its
 * start; tax is the subject of "needs", so it must be singular; workpaper stands alone as a tag
 * and a title, but also inside the closing sentence. The eyebrow is upper-cased here, so market
 * comes in its normal spelling.
 */
export const english = ({
  brandName,
  market,
  company,
  tax,
  workpaper,
  currency,
  jurisdiction,
}: Market): MarketTexts => ({
  highlightLabel: 'Market capability',
  trustTags: [
    `${market} workspace`,
    `${currency} books`,
    workpaper,
    'Permission-scoped AI',
    'Evidence ledger',
    'API and OAuth',
    'MCP and local CLI',
    'Auditable agent runs',
  ],
  statLabels: ['Functional currency', 'Jurisdiction policy', 'Structured page context', 'Permission-aware copilot'],
  story: {
    eyebrow: `${market.toUpperCase()} PRODUCT ARCHITECTURE`,
    title: `Built around the actual ${market} operating workflow`,
    description:
      'This is not the mainland product under another host name: navigation, examples, workpapers, currency, permissions and evidence follow the product scope of the market.',
    pillars: [
      {
        title: `${company} overview`,
        description: 'Entity status, books, owners and deadlines are kept in one workspace.',
      },
      {
        title: workpaper,
        description: `Gather what ${tax} needs, and have it reviewed. A draft is never presented as a completed filing.`,
        meta: 'Draft · review required',
      },
      {
        title: 'AI Workspace + Page Assistant',
        description:
          'The full AI workspace and the assistant beside a page run one task framework, so a task goes on from one to the other.',
        meta: 'Session · Run · Audit',
      },
    ],
  },
  workflow: {
    title: `From ${company} data to reviewable workpapers`,
    description: 'Every step keeps its workspace, jurisdiction, permissions and evidence.',
    steps: [
      {
        title: 'Enter the regional workspace',
        description: `You choose a workspace for ${jurisdiction} before any act of the product or its agent runs.`,
      },
      {
        title: 'Assemble books and evidence',
        description: `${currency} books, source documents and the context of each page come together.`,
      },
      {
        title: `Prepare ${tax} workpapers`,
        description: 'AI assists, while approvals, tool calls and final results stay auditable.',
      },
    ],
  },
  comparison: {
    badge: `${market} scope`,
    title: `${market} filing scope and evidence`,
    description:
      'The way in and the information architecture change with the region. The design system and the agent framework are shared.',
    rows: [
      {
        label: 'Product entry',
        value: `${brandName} workspace`,
        note: `You enter through the choice of workspaces, filtered to ${jurisdiction}.`,
      },
      {
        label: 'Accounting context',
        value: `${currency} books`,
        note: 'Regional examples and reports replace the mainland screens.',
      },
      {
        label: 'Tax workflow',
        value: workpaper,
        note: 'Draft, review, submission evidence and audit are separate states.',
      },
      {
        label: 'AI context',
        value: 'API-first page context',
        note: 'No CSS, DOM content, cookies or tokens are sent to the agent.',
      },
    ],
    primaryAction: `Open ${market} workspace`,
    secondaryAction: `Review ${market} workflow`,
  },
  faqTitle: `${market} workspace questions`,
  faqs: [
    {
      q: `Does this workspace replace a ${market} filing portal?`,
      a: `No. It prepares books, workpapers, review evidence and filing support. The final submission stays with the ${market} authority and a professional review.`,
    },
    {
      q: `How is ${market} data separated?`,
      a: 'Every request is bound to a workspace and to a jurisdiction policy. Sessions, chats, runs, page context, permissions and audit keep that identity.',
    },
    {
      q: 'Does the Page Assistant read the rendered page?',
      a: 'No. The application supplies an allow-listed description of the page, without CSS, DOM content, cookies or access tokens.',
    },
    {
      q: 'Can I continue the same task in the full AI workspace?',
      a: 'Yes. The page assistant and the AI workspace share one framework of sessions, chats, runs, permissions and audit.',
    },
  ],
  final: {
    title: `Connect your company data to a ${market} tax workflow`,
    description: `Start in the ${jurisdiction} workspace and keep ${currency} books, ${workpaper}, agent actions and evidence in one auditable flow.`,
    action: `Start with a ${market} workspace`,
    note: 'Workspace selection first · Review before filing · Auditable Agent actions',
  },
  footer: {
    description: `${brandName} connects ${company} books, ${tax} workpapers, evidence and a permission-aware AI agent.`,
    product: 'Product',
    company: 'Company',
    legal: 'Legal',
    features: 'Capabilities',
    docs: 'Documentation',
    contact: 'Contact',
    sales: 'Enterprise sales',
    terms: 'Terms',
    privacy: 'Privacy',
    privacyControls: 'AI data controls',
    security: 'Data security',
    rights: 'All rights reserved.',
  },
})

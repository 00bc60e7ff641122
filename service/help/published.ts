/*
 * Draws the rows that go into the built help pages: guides, links, questions with their forms, and
 * search results. The functions fetch through find-help and put the values into html templates,
 * which escape them. What the address says comes in through Reader, where open and sent decide
 * which answer is unfolded and whether thanks take the place of a form. The ids on sections and
 * questions are the targets of redirects and search results, so both sides have to change
 * together.
 */
import { html } from 'hono/html'
import { TicketCategoryLabels } from '#domain/admin/content/feedback.ts'
import type { HelpSite } from '#domain/admin/content/help.ts'
import { isWebAddress } from '#domain/admin/content/typed.ts'
import { groupBy } from '#domain/groups.ts'
import { optionsOf } from '#domain/options.ts'
import type { Db } from '../core/database/database.ts'
import { findHelp, publishedFaqs, publishedGuides, publishedLinks } from './find-help.ts'
import { guideIcon } from './guide-icons.ts'

/** Who reads a page of the help centre, and what its address says besides. */
export interface Reader {
  site: HelpSite
  /** What was searched for. */
  words: string
  /** The question whose answer is shown at once. */
  open: string
  /** What the reader has just sent. */
  sent: string
}

/**
 * Markup made by html goes into another html template as it is, while plain strings are escaped
 * there, so the parts have to keep this type until they are put together.
 */
type Drawn = ReturnType<typeof html>

/**
 * Text that isWebAddress turns down doesn't become a href, and the title is then shown without a
 * link.
 */
const outside = (url: string, title: string) =>
  isWebAddress(url) ? html`<a href="${url}" target="_blank" rel="noopener noreferrer">${title}</a>` : html`${title}`

export async function guidesFor(db: Db, { site }: Reader): Promise<Drawn> {
  const guides = await publishedGuides(db, site)
  // Without guides the whole section goes, heading included, so no empty list is left.
  if (guides.length === 0) return html``
  return html`<section class="tutorials" id="tutorials">
    <h2>教程</h2>
    <ul>
      ${guides.map(
        ({ icon, title, description, category, duration, url }) =>
          html`<li>
            ${guideIcon(icon)}
            <h3>${outside(url, title)}</h3>
            <p>${description}</p>
            <small>${[category, duration].filter(Boolean).join(' · ')}</small>
          </li>`,
      )}
    </ul>
  </section>`
}

export async function linksFor(db: Db): Promise<Drawn> {
  const links = await publishedLinks(db)
  if (links.length === 0) return html``
  // An empty summary or a list without tags draws nothing, since an empty string and false both
  // leave no trace in the template.
  return html`<section class="links" id="links">
    <h2>相关资源</h2>
    <div class="subjects">
      ${[...groupBy(links, ({ category }) => category)].map(
        ([category, group]) =>
          html`<section>
            <h2>${category}</h2>
            <ul>
              ${group.map(
                ({ url, title, summary, tags }) =>
                  html`<li>
                    ${outside(url, title)}${summary && html`<p>${summary}</p>`}
                    ${tags.length > 0 && html`<small>${tags.join(' · ')}</small>`}
                  </li>`,
              )}
            </ul>
          </section>`,
      )}
    </div>
  </section>`
}

/**
 * The reader goes along to each question: with open=7 and sent=vote, question 7 is unfolded and
 * says thanks, while the others keep their form. The message form follows even when the site has
 * no published questions.
 */
export async function faqsFor(db: Db, reader: Reader): Promise<Drawn> {
  const faqs = await publishedFaqs(db, reader.site)
  return html`${[...groupBy(faqs, ({ category }) => category)].map(
    ([category, group]) =>
      html`<h2>${category}</h2>
          ${group.map((faq) => question(faq, reader))}`,
  )}${messageForm(reader)}`
}

/** The picture is only fetched once somebody opens the answer, which counts as reading it. */
const question = ({ id, question, answer }: { id: string; question: string; answer: string }, reader: Reader) =>
  html`<details class="question" id="faq-${id}" ${reader.open === id ? 'open' : ''}>
    <summary>${question}</summary>
    <p class="answer">${answer}</p>
    <img class="seen" src="/api/public/help/faqs/${id}/seen" loading="lazy" alt="" width="1" height="1" />
    ${
      reader.sent === 'vote' && reader.open === id
        ? html`<p class="thanks" role="status">感谢您的反馈。</p>`
        : html`<form class="vote" method="post" action="/api/public/help/faqs/${id}/votes">
            <input type="hidden" name="site" value="${reader.site}" />
            <input name="comment" maxlength="500" placeholder="补充说明（选填）" aria-label="补充说明（选填）" />
            <button name="is_helpful" value="true">有用</button>
            <button name="is_helpful" value="false">没用</button>
          </form>`
    }
  </details>`

/**
 * The hidden site is sent along, so that the redirect leads back to the same site. With
 * sent=message thanks replace the form, and loading that page again sends nothing.
 */
const messageForm = ({ site, sent }: Reader) =>
  html`<section class="message" id="message">
    <h2>没有找到答案？</h2>
    ${
      sent === 'message'
        ? html`<p class="thanks" role="status">反馈已收到，谢谢。留下邮箱的，我们会通过邮件回复。</p>`
        : html`<form method="post" action="/api/public/help/tickets">
            <input type="hidden" name="site" value="${site}" />
            <label
              >反馈类型
              <select name="category">
                ${optionsOf(TicketCategoryLabels).map(
                  ({ value, label }) => html`<option value="${value}">${label}</option>`,
                )}
              </select></label
            >
            <label>联系邮箱（选填）<input type="email" name="contact_email" maxlength="254" autocomplete="email" /></label>
            <label class="wide">标题<input name="subject" required maxlength="200" /></label>
            <label class="wide">内容<textarea name="description" required maxlength="5000" rows="5"></textarea></label>
            <button>提交反馈</button>
          </form>`
    }
  </section>`

/**
 * A text of 160 is shown whole, one of 161 as its first 160 followed by ….
 */
const longestText = 160

export async function foundFor(db: Db, { site, words }: Reader): Promise<Drawn> {
  // Opened without words, or with spaces alone, the search page shows neither results nor the
  // advice to ask, and the queries are spared.
  if (!words.trim()) return html``
  const found = await findHelp(db, words, site)
  if (found.length === 0) {
    return html`<p class="none" role="status">
      没有找到“${words}”。请换一种说法，或<a href="/reference/faq.html?site=${site}#message">把问题告诉我们</a>。
    </p>`
  }
  return html`<ol class="found">
    ${found.map(
      ({ title, text, href }) =>
        html`<li>
          <strong><a href="${href}">${title}</a></strong>
          <p>${text.length > longestText ? `${text.slice(0, longestText)}…` : text}</p>
        </li>`,
    )}
  </ol>`
}

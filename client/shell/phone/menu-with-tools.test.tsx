import { render, screen } from '@testing-library/react'
import { userEvent } from '@testing-library/user-event'
import { Link, MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { MenuWithTools } from './menu-with-tools.tsx'

test('tools stay behind their menu with what was typed, until somebody has finished there', async () => {
  render(
    <MemoryRouter>
      <Link to="/">返回</Link>
      <MenuWithTools menu={<Link to="?tab=letter">催款函</Link>} titleOf={(tab) => tab}>
        {(tab, done) => (
          <>
            <input aria-label={tab} />
            <button type="button" onClick={done}>
              完成
            </button>
          </>
        )}
      </MenuWithTools>
    </MemoryRouter>,
  )
  const open = (name: string) => userEvent.click(screen.getByRole('link', { name }))
  const letter = () => screen.getByRole<HTMLInputElement>('textbox', { name: 'letter' })
  await open('催款函')
  await userEvent.type(letter(), '南通麦田厨具')
  await open('返回')
  expect(screen.queryByRole('textbox')).toBeNull()
  await open('催款函')
  expect(letter().value).toBe('南通麦田厨具')
  await userEvent.click(screen.getByRole('button', { name: '完成' }))
  await open('返回')
  await open('催款函')
  expect(letter().value).toBe('')
})

// Runs before the first paint: a dark page must not flash white. A file of its own, since no inline script may run.
;(() => {
  let mode
  try {
    mode = localStorage.getItem('zelm_theme_mode')
  } catch {
    // Without storage the system's colours hold.
  }
  // The front page is always light. Under a site's bare address the page itself says that it will be that one.
  if (location.pathname === '/landing' || document.documentElement.className === 'light') mode = 'light'
  const isDark = mode === 'dark' || (mode !== 'light' && matchMedia('(prefers-color-scheme: dark)').matches)
  document.documentElement.classList.add(isDark ? 'dark' : 'light')
})()

// Runs before the first paint, which the page's own code is too late for.
const lastTheme = localStorage.getItem('quartzmill.theme')
if (lastTheme) document.documentElement.dataset.theme = lastTheme

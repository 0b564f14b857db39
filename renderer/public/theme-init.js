// Runs while the document is parsed, so that the first paint has the saved theme and the language’s widths.
// The key, the two ids and the default are those of src/config/settingsStorage.ts and src/config/theme.ts.
(function () {
  var theme = 'dark';
  var page = document.documentElement;
  try {
    var stored = JSON.parse(localStorage.getItem('qan.settings'));
    if (stored && (stored.theme === 'dark' || stored.theme === 'light')) theme = stored.theme;
    if (stored && typeof stored.language === 'string') page.lang = stored.language;
    if (stored) page.toggleAttribute('data-narrow-sidebar', stored.sidebarCollapsed === true);
  } catch {
    // Unreadable settings mean the default theme.
  }
  page.setAttribute('data-theme', theme);
})();

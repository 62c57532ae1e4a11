// The splash screen stands in index.html, so that it is there before any script. It stays until it is closed.

export function closeSplash(): void {
  const splash = document.getElementById('splash');
  if (!splash || splash.classList.contains('closing')) return;
  splash.classList.add('closing');
  setTimeout(() => splash.remove(), 200);
}

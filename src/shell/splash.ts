// The splash screen is part of index.html, so it shows before any script has loaded. It stays until it is closed here.

export function closeSplash(): void {
  const splash = document.getElementById('splash');
  if (!splash || splash.classList.contains('closing')) return;
  splash.classList.add('closing');
  setTimeout(() => splash.remove(), 200);
}

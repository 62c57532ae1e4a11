// What the journey looks for on a screen. Each function runs in the page, so it can use nothing outside its own body.

/** Tells whether the splash, a loading indicator or a skeleton is still on the screen. */
export function isLoading(): boolean {
  const indicators = '#splash, .loading[role=status], [aria-label=加载中], .q-spinner:not(.indicator *)';
  return [...document.querySelectorAll(indicators)].some((element) => element.checkVisibility());
}

/** The texts of failed states, and of toasts that report a failure. */
export function failureTexts(): string[] {
  const textsOf = (selector: string) =>
    [...document.querySelectorAll(selector)]
      .filter((element) => element.checkVisibility())
      .map((element) => element.textContent.trim());
  return [
    ...textsOf('[role=alert]'),
    ...textsOf('.dialog-toast').filter((text) => /失败|异常|重试/.test(text)),
  ];
}

/** Values that a page has printed although they are missing. */
export function brokenValues(): string[] {
  return document.body.innerText.match(/.{0,10}(undefined|null|NaN|Invalid Date|\[object ).{0,10}/g) ?? [];
}

/**
 * The elements that stick out of the screen sideways. The shell clips every page, so the document's own width says
 * nothing. A strip that scrolls or clips its content, such as a row of tabs, may hold more than fits.
 */
export function sidewaysOverflow(): string[] {
  const isStrip = (element: Element) =>
    getComputedStyle(element).overflowX !== 'visible' && element.clientHeight < innerHeight / 2;

  const screenWidth = document.documentElement.clientWidth;
  const sticksOut = ({ left, right, width }: DOMRect) => width > 0 && (left < -1 || right > screenWidth + 1);

  function search(node: Node): string[] {
    if (node instanceof Text) {
      const range = document.createRange();
      range.selectNode(node);
      return sticksOut(range.getBoundingClientRect()) ? [node.data] : [];
    }
    // The neighbours of a question's slide wait beside the screen. They are inert, and their track may lie there too.
    if (!(node instanceof Element) || node.matches('[inert]')) return [];
    const isTrack = node.querySelector(':scope > [inert]');
    if (!isTrack && sticksOut(node.getBoundingClientRect())) return [node.outerHTML.slice(0, 200)];
    return isStrip(node) ? [] : [...node.childNodes].flatMap(search);
  }

  return search(document.body);
}

/** Tells whether the screen shows no text, picture or web page apart from the title bar and the tab bar. */
export function isBlank(): boolean {
  const hasContent = (element: Element) =>
    element.matches('img, iframe') ||
    [...element.childNodes].some((node) => node instanceof Text && node.data.trim());
  return ![...document.querySelectorAll('.shell *:not(.title-bar *, .tab-bar *, .q-spoken)')].some(
    (element) => hasContent(element) && element.checkVisibility(),
  );
}

// A web page inside the app. Its element would start anew when moved in the document, so its page only shows and hides it.

export interface WebView {
  readonly element: HTMLIFrameElement;
  /** Whether two fingers zoom the web page. */
  setScalable: (on: boolean) => void;
  /** Sends a message to the web page. */
  post: (message: unknown) => void;
  /** Hears the web page's messages until the returned function is called. */
  onMessage: (listener: (message: unknown) => void) => () => void;
}

/** `title` names the web page for screen readers. */
export function createWebView(address: string, title: string): WebView {
  const element = document.createElement('iframe');
  element.title = title;
  element.style.cssText = 'width: 100%; height: 100%; border: 0; background: #fff';
  element.allow = 'fullscreen; clipboard-write';

  const url = URL.canParse(address, location.href) ? new URL(address, location.href) : undefined;
  if (url?.protocol === 'https:' || url?.protocol === 'http:') {
    // A page from the app's own server (an upload, say) must not reach the app's storage.
    const others = url.origin === location.origin ? '' : ' allow-same-origin';
    element.setAttribute('sandbox', `allow-scripts allow-forms allow-popups allow-downloads${others}`);
    element.src = url.href;
  } else {
    element.srcdoc =
      '<meta charset="utf-8"><p style="text-align:center;padding-top:40vh">这个网址无法打开</p>';
  }

  const view: WebView = {
    element,
    setScalable(on) {
      element.style.touchAction = on ? 'auto' : 'pan-x pan-y';
    },
    post(message) {
      element.contentWindow?.postMessage(message, '*');
    },
    onMessage(listener) {
      const hear = ({ source, data }: MessageEvent<unknown>) => {
        if (source === element.contentWindow) listener(data);
      };
      window.addEventListener('message', hear);
      return () => window.removeEventListener('message', hear);
    },
  };
  view.setScalable(false);
  return view;
}

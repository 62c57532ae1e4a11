/*
 * Follows files by their paths through storing, reading, showing, removing and opening. Each test
 * file starts as a temporary one from `addFile`, and `keepFile` makes the copy on the disk. For
 * documents, `window.open` and the click on a download link are replaced, so the tests see whether
 * a file was opened or saved.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { watchEffect } from 'vue';
import { addFile, fileUrl, keepFile, openDocument, readBase64, readFile, removeFile } from './files';

/**
 * Without a `type`, a PDF is recognised by the ending of its name, which the path keeps.
 */
const file = (content: string | Uint8Array<ArrayBuffer>, name: string, type = '') =>
  addFile(new File([content], name, { type }));

afterEach(() => vi.restoreAllMocks());

describe('a file', () => {
  it('is read from the disk once it was kept', async () => {
    const kept = await keepFile(file('a photo', 'answer.jpg'));
    expect(kept).toMatch(/\/answer\.jpg$/);
    // The copy has a path of its own that is not among the temporary files, so this read goes to
    // the disk.
    expect(await (await readFile(kept)).text()).toBe('a photo');
  });

  it.each([
    ['new', (path: string) => Promise.resolve(path)],
    ['kept', keepFile],
  ])('that is %s is gone once it was removed', async (_, keep) => {
    const path = await keep(file('a photo', 'answer.jpg'));
    await removeFile(path);
    await expect(readFile(path)).rejects.toMatchObject({ errMsg: 'readFile:fail no such file' });
  });

  it('is drawn as soon as it was read', async () => {
    const path = file('a photo', 'answer.jpg');
    const drawn: string[] = [];
    // With `flush: 'sync'`, the effect runs at once on each change, so `drawn` holds every address
    // in order: first the empty one, then the blob.
    const stop = watchEffect(() => void drawn.push(fileUrl(path)), { flush: 'sync' });
    await vi.waitFor(() => expect(drawn).toEqual(['', expect.stringMatching(/^blob:/)]));
    stop();
    expect(fileUrl('/static/images/logo.png')).toBe('/static/images/logo.png');
  });

  it('reads as Base64, whatever its size and bytes', async () => {
    // 20,000 bytes take three parts of up to 8192, the last with 3616, and the remainder lets
    // every byte value from 0 to 255 occur.
    const bytes = Uint8Array.from({ length: 20_000 }, (_, index) => index % 256);
    const base64 = Buffer.from(bytes).toString('base64');
    expect(await readBase64(file(bytes, 'a.mp3', 'audio/mpeg'))).toBe(`data:audio/mpeg;base64,${base64}`);
  });
});

describe('a document', () => {
  const tab = { opener: window };

  function watchTabs(result: typeof tab | null) {
    const saved: string[] = [];
    // The link is never added to the document, so the click is caught on the prototype. It has to
    // be a `function`, because `this` is the link.
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
      saved.push(this.download);
    });
    return { saved, opened: vi.spyOn(window, 'open').mockReturnValue(result as Window | null) };
  }

  it('opens in a tab that has no hold on the app', async () => {
    const { opened } = watchTabs(tab);
    await openDocument('https://files.example/notes.pdf');
    expect(opened).toHaveBeenLastCalledWith('https://files.example/notes.pdf');
    await openDocument(file('%PDF', 'notes.pdf'));
    expect(opened).toHaveBeenLastCalledWith(expect.stringMatching(/^blob:/));
    expect(tab.opener).toBeNull();
  });

  it('that could run scripts with the app’s rights is saved instead', async () => {
    const { opened, saved } = watchTabs(tab);
    await openDocument(file('<script>', 'notes.html', 'text/html'));
    expect(saved).toEqual(['notes.html']);
    expect(opened).not.toHaveBeenCalled();
  });

  // None of these is a web address, a temporary file or a kept path, so `readFile` rejects before
  // a tab is opened.
  it.each(['javascript:alert(1)', 'data:text/html,x', 'file:///etc/passwd', ''])(
    'never is %j',
    async (path) => {
      const { opened } = watchTabs(tab);
      await expect(openDocument(path)).rejects.toMatchObject({ errMsg: 'readFile:fail no such file' });
      expect(opened).not.toHaveBeenCalled();
    },
  );

  // A result of null stands for a blocked tab. A file can then still be saved from its content,
  // but for a web address there is none at hand, so the call rejects.
  it('that the browser opens no tab for is saved, a web address refused', async () => {
    const { saved } = watchTabs(null);
    await openDocument(file('%PDF', 'notes.pdf'));
    expect(saved).toEqual(['notes.pdf']);
    await expect(openDocument('https://files.example/notes.pdf')).rejects.toMatchObject({
      errMsg: 'openDocument:fail blocked',
    });
  });
});

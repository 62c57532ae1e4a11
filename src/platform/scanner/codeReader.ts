// Reads QR codes and bar codes from a picture. If the browser cannot do that, a library is loaded on first use.

export interface CodeReader {
  detect: (picture: HTMLVideoElement) => Promise<{ rawValue: string }[]>;
}

interface NativeReader {
  new (): CodeReader;
  getSupportedFormats: () => Promise<string[]>;
}

export async function openCodeReader(): Promise<CodeReader> {
  const { BarcodeDetector: Native } = window as { BarcodeDetector?: NativeReader };
  // On some systems the browser has a reader that supports no format.
  if (Native && (await Native.getSupportedFormats()).includes('qr_code')) return new Native();
  const [{ BarcodeDetector, prepareZXingModule }, { default: wasm }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]);
  prepareZXingModule({ overrides: { locateFile: () => wasm } });
  return new BarcodeDetector();
}

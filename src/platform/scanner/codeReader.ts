// Reads QR and bar codes from a picture: with the browser's own reader, else with one fetched on first use.

export interface CodeReader {
  detect: (picture: HTMLVideoElement) => Promise<{ rawValue: string }[]>;
}

interface NativeReader {
  new (): CodeReader;
  getSupportedFormats: () => Promise<string[]>;
}

export async function openCodeReader(): Promise<CodeReader> {
  const { BarcodeDetector: Native } = window as { BarcodeDetector?: NativeReader };
  // Some systems have the reader without any format.
  if (Native && (await Native.getSupportedFormats()).includes('qr_code')) return new Native();
  const [{ BarcodeDetector, prepareZXingModule }, { default: wasm }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]);
  prepareZXingModule({ overrides: { locateFile: () => wasm } });
  return new BarcodeDetector();
}

// Opens the scanner, a full screen with the camera's picture. It closes when it has read a code.
import { h } from 'vue';
import { openScreen } from '../dialogs';
import { device, recordCall } from '../simulated/device';

interface ScanReply {
  /**
   * 1000 means that a code was read, 11 that the scan failed, and any other number that the student left the scanner.
   */
  resp_code: number;
  /** The code's text, if one was read. */
  resp_result?: string;
}

const left: ScanReply = { resp_code: 10 };
const failed: ScanReply = { resp_code: 11 };

let scanning: Promise<ScanReply> | undefined;

/** While a scanner is open or loading, another call opens no second one. */
export async function mpaasScan(): Promise<ScanReply> {
  if (scanning) return left;
  scanning = scan().finally(() => (scanning = undefined));
  return scanning;
}

async function scan(): Promise<ScanReply> {
  const { scanner, scannedText } = device();
  recordCall('mpaasScan');
  if (scanner === 'reading') return { resp_code: 1000, resp_result: scannedText };
  if (scanner === 'failing') return failed;
  if (scanner === 'cancelled') return left;
  // The view is loaded on first use, because the home tab imports this file and so it belongs to the first load.
  const view = await import('./ScannerView.vue').catch(() => undefined);
  if (!view) return failed;
  const text = await openScreen<string>('扫一扫', (answer) =>
    h(view.default, { onRead: answer, onLeave: () => answer() }),
  );
  return text === undefined ? left : { resp_code: 1000, resp_result: text };
}

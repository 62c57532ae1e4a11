// The scanner: a full screen with the camera's picture that closes itself with the first code it reads.
import { h } from 'vue';
import { openScreen } from '../dialogs';
import { device, recordCall } from '../simulated/device';

interface ScanReply {
  /** 1000: a code was read; 11: the scan failed; any other: the student left the scanner. */
  resp_code: number;
  /** The code's text, with 1000. */
  resp_result?: string;
}

const left: ScanReply = { resp_code: 10 };
const failed: ScanReply = { resp_code: 11 };

let scanning: Promise<ScanReply> | undefined;

/** A second tap while the scanner's code is on its way opens no second one. */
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
  // The home tab offers the scanner; the camera's code comes only when it is used.
  const view = await import('./ScannerView.vue').catch(() => undefined);
  if (!view) return failed;
  const text = await openScreen<string>('扫一扫', (answer) =>
    h(view.default, { onRead: answer, onLeave: () => answer() }),
  );
  return text === undefined ? left : { resp_code: 1000, resp_result: text };
}

// The scanner: a full screen with the camera's picture that closes itself with the first code it reads.
import { h } from 'vue';
import { openScreen } from '../dialogs';
import { device, recordCall } from '../simulated/device';
import ScannerView from './ScannerView.vue';

export interface ScanReply {
  /** 1000: a code was read; 11: the scan failed; any other: the student left the scanner. */
  resp_code: number;
  /** The code's text, with 1000. */
  resp_result?: string;
}

const left: ScanReply = { resp_code: 10 };

export async function mpaasScan(): Promise<ScanReply> {
  const { scanner, scannedText } = device();
  recordCall('mpaasScan');
  if (scanner === 'reading') return { resp_code: 1000, resp_result: scannedText };
  if (scanner === 'failing') return { resp_code: 11 };
  if (scanner === 'cancelled') return left;
  const text = await openScreen<string>('扫一扫', (answer) =>
    h(ScannerView, { onRead: answer, onLeave: () => answer() }),
  );
  return text === undefined ? left : { resp_code: 1000, resp_result: text };
}

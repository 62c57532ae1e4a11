// Opens the back camera, which gives a live picture for a <video>, takes photos and switches the phone's lamp.
import { pause } from '@/utils/pause';
import { PlatformFailure } from '../failure';
import { addFile } from '../files';
import { device, recordCall } from '../simulated/device';
import { paintSheet } from './paintSheet';
import { asPhoto } from './pictures';
import { isSheetName, type SheetName } from './sampleSheets';

export interface Camera {
  stream: MediaStream;
  /**
   * Takes a photo of what this video shows and resolves with the photo's path. The video must play the camera's stream
   * on the screen. Rejects when the video has no picture.
   */
  shoot: (video: HTMLVideoElement) => Promise<string>;
  /** Switches the lamp. Rejects when the phone has none. */
  light: (on: boolean) => Promise<void>;
  close: () => void;
}

/** Rejects when the phone has no camera, or when the student does not allow its use. */
export async function openCamera(): Promise<Camera> {
  const { camera, permissions } = device();
  recordCall('openCamera');
  if (camera === 'failing' || permissions.camera === 'refused') throw new PlatformFailure('openCamera:fail');
  return isSheetName(camera) ? sheetCamera(camera) : realCamera();
}

function stop(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

const frameTries = 15;
const msBetweenTries = 100;

/** The photo comes from the video on screen, because WebKit gives no frames to one outside the document. */
async function photograph(video: HTMLVideoElement, stream: MediaStream): Promise<string> {
  for (let tried = 0; tried < frameTries && stream.active; tried += 1) {
    const frame = await createImageBitmap(video).catch(() => undefined);
    try {
      if (frame && !isTransparent(frame)) return addFile(await asPhoto(frame, frame));
    } finally {
      frame?.close();
    }
    await pause(msBetweenTries);
  }
  throw new PlatformFailure('takePhoto:fail no frame');
}

/** A video without a frame gives a transparent picture. It can lack one at first, and in WebKit at any later moment. */
function isTransparent(frame: ImageBitmap): boolean {
  const probe = Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('2d');
  probe?.drawImage(frame, 0, 0, 1, 1);
  return !probe?.getImageData(0, 0, 1, 1).data[3];
}

async function realCamera(): Promise<Camera> {
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1440 } },
  });
  return {
    stream,
    shoot: (video) => photograph(video, stream),
    async light(on) {
      const [track] = stream.getVideoTracks();
      if (!track || !('torch' in track.getCapabilities())) throw new PlatformFailure('flash:fail no lamp');
      const lamp: MediaTrackConstraintSet & { torch: boolean } = { torch: on };
      await track.applyConstraints({ ...track.getConstraints(), advanced: [lamp] });
    },
    close: () => stop(stream),
  };
}

function sheetCamera(name: SheetName): Camera {
  const sheet = paintSheet(name);
  const stream = sheet.captureStream();
  // A canvas adds a frame to its stream only when something is drawn on it.
  const frames = setInterval(() => sheet.getContext('2d')?.drawImage(sheet, 0, 0), 250);
  return {
    stream,
    shoot: async () => addFile(await asPhoto(sheet, sheet)),
    light: (on) => Promise.resolve(recordCall('flash', on)),
    close() {
      clearInterval(frames);
      stop(stream);
    },
  };
}

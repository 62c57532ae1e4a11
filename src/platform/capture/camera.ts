// The back camera: its live picture for a <video>, a photo of it, and its lamp.
import { PlatformFailure } from '../failure';
import { addFile } from '../files';
import { device, recordCall } from '../simulated/device';
import { paintSheet } from './paintSheet';
import { asPhoto } from './pictures';
import { isSheetName, type SheetName } from './sampleSheets';

export interface Camera {
  stream: MediaStream;
  /** The path of a photo of what the stream shows. */
  shoot: () => Promise<string>;
  /** Rejects where there is no lamp. */
  light: (on: boolean) => Promise<void>;
  close: () => void;
}

/** Rejects when there is none, or the student does not allow it. */
export async function openCamera(): Promise<Camera> {
  const { camera, permissions } = device();
  recordCall('openCamera');
  if (camera === 'failing' || permissions.camera === 'refused') throw new PlatformFailure('openCamera:fail');
  return isSheetName(camera) ? sheetCamera(camera) : realCamera();
}

function stop(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

async function realCamera(): Promise<Camera> {
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1440 } },
  });
  return {
    stream,
    async shoot() {
      const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true });
      video.srcObject = stream;
      try {
        if (!stream.active) throw new PlatformFailure('takePhoto:fail camera closed');
        await video.play();
        return addFile(await asPhoto(video, { width: video.videoWidth, height: video.videoHeight }));
      } finally {
        video.srcObject = null;
      }
    },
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
  // A canvas sends a frame only when it is drawn on.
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

import { signal } from '@angular/core';
import type { Data } from '../../../kit/data.ts';

/** Why there is no live picture, by the names that browsers give their errors. */
const reasons: Record<string, string> = {
  NotAllowedError: 'The camera is not allowed here. Allow it in the settings of the browser, or type the code.',
  NotFoundError: 'No camera was found. Type the code.',
  OverconstrainedError: 'This camera is gone. Choose another one, or type the code.',
  NotReadableError: 'Another program uses the camera. Close it there, or type the code.',
};

const end = (stream: MediaStream | undefined) => stream?.getTracks().forEach((track) => track.stop());

/** The camera of the device: its live picture and its light, or in words why there is none. */
export class Camera {
  /** The cameras to choose from. Browsers name them only once one may be used. */
  readonly availableDevices = signal<readonly MediaDeviceInfo[]>([]);
  readonly currentDevice = signal('');
  readonly stream = signal<MediaStream | undefined>(undefined);
  /** Whether the first picture has come; until then there is nothing to take a photograph of. */
  readonly shows = signal(false);
  readonly torchAvailable = signal(false);
  readonly torchEnabled = signal(false);
  readonly problem = signal('');
  /** Counts starts and stops: a picture that comes after a later one is not wanted any more. */
  private turn = 0;

  /** Begins with the camera that looks away from the person, unless another one was chosen. */
  async start(device = this.currentDevice()): Promise<void> {
    this.stop();
    const { turn } = this;
    // Browsers hide cameras from pages that came over an open line.
    const media = navigator.mediaDevices as MediaDevices | undefined;
    if (!media) return this.problem.set('Cameras need an address that begins with "https". Type the code.');
    this.problem.set('Waiting for the camera. Allow it when the browser asks.');
    try {
      const video = device ? { deviceId: { exact: device } } : { facingMode: 'environment' };
      const stream = await media.getUserMedia({ video });
      const devices = await media.enumerateDevices();
      if (turn !== this.turn) return end(stream);
      const [track] = stream.getVideoTracks();
      this.availableDevices.set(devices.filter(({ kind }) => kind === 'videoinput'));
      this.currentDevice.set(track.getSettings().deviceId ?? device);
      // Some browsers do not tell what a camera can do.
      const abilities: Data | undefined = (track as Partial<MediaStreamTrack>).getCapabilities?.();
      this.torchAvailable.set(!!abilities?.torch);
      this.stream.set(stream);
      this.problem.set('');
    } catch (failure) {
      if (turn !== this.turn) return;
      this.currentDevice.set('');
      this.problem.set(reasons[(failure as Error).name] ?? 'The camera does not work. Type the code.');
    }
  }

  stop(): void {
    this.turn++;
    end(this.stream());
    this.stream.set(undefined);
    this.shows.set(false);
    this.torchAvailable.set(false);
    this.torchEnabled.set(false);
    this.problem.set('');
  }

  async toggleTorch(): Promise<void> {
    const torch = !this.torchEnabled();
    const [track] = this.stream()?.getVideoTracks() ?? [];
    try {
      await track?.applyConstraints({ advanced: [{ torch } as MediaTrackConstraintSet] });
      this.torchEnabled.set(torch);
    } catch {
      this.torchAvailable.set(false);
    }
  }
}

/** What a live picture shows at this moment, as a data URL. */
export function stillOf(video: HTMLVideoElement): string {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [video.videoWidth, video.videoHeight];
  canvas.getContext('2d')!.drawImage(video, 0, 0);
  return canvas.toDataURL('image/jpeg', 1);
}

import { readFileSync } from 'node:fs';
import type { Rectangle, ResizeOptions, Size } from 'electron';
import { refuseOthers, strict } from '../strict';
import { crop, decode, type Picture, resize, toJpeg, toPng } from './picture';

/** One picture at the sizes for displays of different density. */
export class NativeImage {
  static empty(): NativeImage {
    return new NativeImage();
  }

  readonly #byScale = new Map<number, Picture>();
  #isTemplate = false;

  constructor(picture?: Picture, scaleFactor = 1) {
    if (picture && picture.width > 0 && picture.height > 0) this.#byScale.set(scaleFactor, picture);
  }

  isEmpty(): boolean {
    return this.#byScale.size === 0;
  }

  getScaleFactors(): number[] {
    return [...this.#byScale.keys()];
  }

  /** In points: half the pixels of a picture made for a display of twice the density. */
  getSize(scaleFactor = this.#smallestScale()): Size {
    const picture = this.#byScale.get(scaleFactor);
    return {
      width: Math.round((picture?.width ?? 0) / scaleFactor),
      height: Math.round((picture?.height ?? 0) / scaleFactor),
    };
  }

  getAspectRatio(): number {
    const { width, height } = this.getSize();
    return height === 0 ? 1 : width / height;
  }

  addRepresentation(options: { scaleFactor?: number; buffer?: Buffer; dataURL?: string }): void {
    const bytes = options.buffer ?? bytesOfDataUrl(options.dataURL ?? '');
    const picture = decode(bytes);
    if (picture) this.#byScale.set(options.scaleFactor ?? 1, picture);
  }

  setTemplateImage(on: boolean): void {
    this.#isTemplate = on;
  }

  isTemplateImage(): boolean {
    return this.#isTemplate;
  }

  crop(area: Rectangle): NativeImage {
    return this.#change((picture) => crop(picture, area));
  }

  resize({ width, height }: ResizeOptions): NativeImage {
    return this.#change((picture) => {
      const newWidth = width ?? ((height ?? picture.height) * picture.width) / picture.height;
      const newHeight = height ?? (newWidth * picture.height) / picture.width;
      return resize(picture, Math.round(newWidth), Math.round(newHeight));
    });
  }

  toPNG(): Buffer {
    return this.#encode(toPng);
  }

  toJPEG(quality: number): Buffer {
    return this.#encode((picture) => toJpeg(picture, quality));
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.toPNG().toString('base64')}`;
  }

  /** Blue comes first here, as in the real shell. */
  toBitmap(): Buffer {
    return this.#encode(({ data }) => {
      const bitmap = Buffer.from(data);
      for (let at = 0; at < bitmap.length; at += 4) {
        bitmap[at] = data[at + 2] ?? 0;
        bitmap[at + 2] = data[at] ?? 0;
      }
      return bitmap;
    });
  }

  #smallestScale(): number {
    return Math.min(...this.#byScale.keys(), 16);
  }

  #change(change: (picture: Picture) => Picture): NativeImage {
    const picture = this.#byScale.get(this.#smallestScale());
    return new NativeImage(picture && change(picture));
  }

  #encode(encode: (picture: Picture) => Buffer): Buffer {
    const picture = this.#byScale.get(this.#smallestScale());
    return picture ? encode(picture) : Buffer.alloc(0);
  }
}
Object.setPrototypeOf(NativeImage.prototype, refuseOthers('NativeImage', Object.prototype));

function bytesOfDataUrl(url: string): Buffer {
  return Buffer.from(url.slice(url.indexOf(',') + 1), 'base64');
}

function fromBuffer(bytes: Buffer, options: { scaleFactor?: number } = {}): NativeImage {
  return new NativeImage(decode(bytes), options.scaleFactor);
}

export const nativeImage = strict('nativeImage', {
  createEmpty: () => NativeImage.empty(),
  createFromBuffer: fromBuffer,
  createFromDataURL: (url: string) => fromBuffer(bytesOfDataUrl(url)),
  createFromPath(path: string) {
    try {
      return fromBuffer(readFileSync(path));
    } catch {
      return NativeImage.empty();
    }
  },
});

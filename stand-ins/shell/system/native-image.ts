/*
 * Wraps one decoded picture in the shell's image interface. Cropping and resizing hand the work to
 * the picture functions and wrap the result in a new image, while toJPEG and toBitmap turn the
 * pixels into bytes. An image made without a picture has no pixels and counts as empty.
 */
import type { Rectangle, ResizeOptions, Size } from 'electron';
import { refuseOthers, strict } from '../strict';
import { blank, crop, decode, type Picture, resize, toJpeg } from './picture';

export class NativeImage {
  readonly #picture: Picture;

  constructor(picture = blank(0, 0)) {
    this.#picture = picture;
  }

  isEmpty(): boolean {
    return this.#picture.data.length === 0;
  }

  getSize(): Size {
    const { width, height } = this.#picture;
    return { width, height };
  }

  /** Sharper forms and the tint of a menu bar are for icons, which nobody sees here. */
  addRepresentation(): void {}
  setTemplateImage(): void {}

  crop(area: Rectangle): NativeImage {
    return new NativeImage(crop(this.#picture, area));
  }

  resize({ width, height }: ResizeOptions): NativeImage {
    const size = this.getSize();
    // A missing side follows from the shape: 1920 by 1080 with only height 54 becomes 96 by 54.
    // With neither side given, the size stays.
    const newWidth = width ?? ((height ?? size.height) * size.width) / size.height;
    const newHeight = height ?? (newWidth * size.height) / size.width;
    return new NativeImage(resize(this.#picture, Math.round(newWidth), Math.round(newHeight)));
  }

  toJPEG(quality: number): Buffer {
    return toJpeg(this.#picture, quality);
  }

  /** Blue comes first here, as in the real shell. */
  toBitmap(): Buffer {
    const { data } = this.#picture;
    const bitmap = Buffer.from(data);
    // Red is read from `data` because its byte in the copy is already overwritten: 10, 20, 30, 255
    // becomes 30, 20, 10, 255.
    for (let at = 0; at < bitmap.length; at += 4) {
      bitmap[at] = data[at + 2] ?? 0;
      bitmap[at + 2] = data[at] ?? 0;
    }
    return bitmap;
  }
}
Object.setPrototypeOf(NativeImage.prototype, refuseOthers('NativeImage', Object.prototype));

export const nativeImage = strict('nativeImage', {
  createFromDataURL: (url: string): NativeImage =>
    new NativeImage(decode(Buffer.from(url.slice(url.indexOf(',') + 1), 'base64'))),
});

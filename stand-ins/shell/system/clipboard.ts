import { strict } from '../strict';
import { NativeImage } from './native-image';

let text = '';
let image: NativeImage | undefined;

export const clipboard = strict('clipboard', {
  readText: (): string => text,
  writeText(value: string): void {
    text = value;
    image = undefined;
  },
  readImage: (): NativeImage => image ?? NativeImage.empty(),
  writeImage(value: NativeImage): void {
    image = value;
    text = '';
  },
  clear(): void {
    text = '';
    image = undefined;
  },
});

export const clipboardControls = {
  readClipboard: (): string => text,
  fillClipboard: (value: string): void => clipboard.writeText(value),
};

/*
 * Holds pictures as flat RGBA buffers, row after row from the top left, so that a pixel starts at
 * byte (y * width + x) * 4. decode makes such a buffer from PNG or JPEG bytes, and toPng and
 * toJpeg turn it back into a file. Between them crop and resize return a picture, while paint
 * changes the lower one in place.
 */
import jpeg from 'jpeg-js';
import { PNG } from 'pngjs';

/** Four bytes a pixel: red, green, blue and how much it covers. */
export interface Picture {
  width: number;
  height: number;
  data: Buffer;
}

export function blank(width: number, height: number, colour = [0, 0, 0, 0]): Picture {
  const data = Buffer.alloc(width * height * 4);
  // The four bytes repeat to the end of the buffer; without a colour the picture is fully
  // transparent.
  data.fill(Buffer.from(colour));
  return { width, height, data };
}

export function decode(bytes: Buffer): Picture | undefined {
  try {
    // A PNG begins with these four bytes, and anything else is tried as a JPEG. Input shorter than
    // four bytes throws here and so gives undefined, like a broken file.
    const isPng = bytes.readUInt32BE(0) === 0x89504e47;
    const { width, height, data } = isPng
      ? PNG.sync.read(bytes)
      : jpeg.decode(bytes, { useTArray: true });
    // A view on the decoder's memory, not a copy; the offset and length matter because the array
    // may lie inside a larger buffer.
    return { width, height, data: Buffer.from(data.buffer, data.byteOffset, data.byteLength) };
  } catch {
    return undefined;
  }
}

export function toJpeg(picture: Picture, quality: number): Buffer {
  return jpeg.encode(picture, quality).data;
}

export function toPng(picture: Picture): Buffer {
  return PNG.sync.write(Object.assign(new PNG(), picture));
}

export function crop(
  picture: Picture,
  area: { x: number; y: number; width: number; height: number },
): Picture {
  const x = Math.max(area.x, 0);
  const y = Math.max(area.y, 0);
  const width = Math.min(area.width, picture.width - x);
  const height = Math.min(area.height, picture.height - y);
  const cut = blank(Math.max(width, 0), Math.max(height, 0));
  for (let row = 0; row < cut.height; row++) {
    // A source row is longer than a cut one, so rows are copied singly. With a picture 64 wide, x
    // 16 and a cut 32 wide, row 1 goes from byte (64 + 16) * 4 = 320 to byte 128.
    const from = ((y + row) * picture.width + x) * 4;
    picture.data.copy(cut.data, row * width * 4, from, from + width * 4);
  }
  return cut;
}

/** Each new pixel is the mean of those that it covers. */
export function resize(picture: Picture, width: number, height: number): Picture {
  // The same size gives back the very same object, so painting on the result changes the source
  // too.
  if (width === picture.width && height === picture.height) return picture;
  const resized = blank(width, height);
  for (let y = 0; y < height; y++) {
    const top = Math.floor((y * picture.height) / height);
    // At least one source row is covered, which enlarging needs: from 2 rows to 4, row 0 would
    // span 0 to 0 and leave nothing to divide by.
    const bottom = Math.max(Math.floor(((y + 1) * picture.height) / height), top + 1);
    for (let x = 0; x < width; x++) {
      const left = Math.floor((x * picture.width) / width);
      const right = Math.max(Math.floor(((x + 1) * picture.width) / width), left + 1);
      average(picture, left, top, right, bottom, resized.data, (y * width + x) * 4);
    }
  }
  return resized;
}

function average(
  { width, data }: Picture,
  left: number,
  top: number,
  right: number,
  bottom: number,
  into: Buffer,
  at: number,
): void {
  const sums = [0, 0, 0, 0];
  for (let y = top; y < bottom; y++) {
    for (let from = (y * width + left) * 4; from < (y * width + right) * 4; from += 4) {
      for (let part = 0; part < 4; part++)
        sums[part] = (sums[part] ?? 0) + (data[from + part] ?? 0);
    }
  }
  const count = (right - left) * (bottom - top);
  for (let part = 0; part < 4; part++) into[at + part] = Math.round((sums[part] ?? 0) / count);
}

/** Lays a picture over another; what reaches beyond the edge isn't there. */
export function paint(
  onto: Picture,
  picture: Picture,
  x: number,
  y: number,
  opacity: number,
): void {
  // Starts at the first row that lands on the lower picture: with y at -5 that is row 5, which
  // lands on row 0.
  for (let row = Math.max(0, -y); row < Math.min(picture.height, onto.height - y); row++) {
    for (let column = Math.max(0, -x); column < Math.min(picture.width, onto.width - x); column++) {
      const from = (row * picture.width + column) * 4;
      const to = ((y + row) * onto.width + x + column) * 4;
      // Between 0 and 1: an alpha of 128 at opacity 0.5 gives about 0.25, so 200 over 100 becomes
      // 125. The lower picture's own alpha stays as it was.
      const cover = ((picture.data[from + 3] ?? 0) / 255) * opacity;
      for (let part = 0; part < 3; part++) {
        const below = onto.data[to + part] ?? 0;
        onto.data[to + part] = Math.round(
          below + ((picture.data[from + part] ?? 0) - below) * cover,
        );
      }
    }
  }
}

// A picture with four digits for the server's own log-on page.
import { randomInt } from 'node:crypto';
import { crc32, deflateSync } from 'node:zlib';

/** Each digit as five rows of three dots: 7 is a full row, 4 its left dot, 1 its right one. */
const digits = ['75557', '26227', '71747', '71717', '55711', '74717', '74757', '71111', '75757', '75717'];
const dot = 8;

export const newCaptcha = (): string => String(randomInt(1000, 10000));

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const frame = Buffer.alloc(8 + body.length);
  frame.writeUInt32BE(data.length, 0);
  body.copy(frame, 4);
  frame.writeUInt32BE(crc32(body), 4 + body.length);
  return frame;
}

export function captchaPicture(code: string): Buffer {
  const width = (code.length * 4 + 1) * dot;
  const height = 7 * dot;
  const lines = Array.from({ length: height }, (_, y) => {
    const line = Buffer.alloc(width + 1, 245); // the first byte tells the line's filter: none
    line[0] = 0;
    for (let x = 0; x < width; x++) {
      const [column, row] = [Math.floor(x / dot) - 1, Math.floor((y + Math.round(3 * Math.sin(x / 9))) / dot) - 1];
      const rows = digits[Number(code[Math.floor(column / 4)])];
      const bits = column >= 0 && column % 4 < 3 ? Number(rows?.[row] ?? 0) : 0;
      if (bits & (4 >> (column % 4))) line[x + 1] = 60;
    }
    return line;
  });
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  head[8] = 8; // shades of grey, 8 bits each
  const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
  return Buffer.concat([signature, chunk('IHDR', head), chunk('IDAT', deflateSync(Buffer.concat(lines))), chunk('IEND', Buffer.alloc(0))]);
}

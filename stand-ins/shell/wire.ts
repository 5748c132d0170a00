/**
 * Values that cross between the core and a page, as text. Both sides first make a structured
 * copy, which refuses functions just as the real shell does, so this only meets plain values.
 */

type Bytes = { name: string; base64: string };

/**
 * Constructors by the name that `packBytes` stored; `unpackBytes` handles `ArrayBuffer` and
 * `DataView` itself, as they aren't typed arrays.
 */
const BINARY = {
  Uint8Array,
  Int8Array,
  Uint8ClampedArray,
  Uint16Array,
  Int16Array,
  Uint32Array,
  Int32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
};

/** A structured copy knows these, and makes an `Error` of any other. */
const ERRORS = {
  Error,
  EvalError,
  RangeError,
  ReferenceError,
  SyntaxError,
  TypeError,
  URIError,
};

/** Marks a value that JSON has no form for; plain records that use the same key are wrapped too. */
const TAG = '$type';

/**
 * The copy comes first, so `pack` meets no functions, and instances of a program's own classes are
 * plain records by then.
 */
export function toWire(value: unknown): string {
  return JSON.stringify(pack(structuredClone(value)));
}

export function fromWire(text: string): unknown {
  return unpack(JSON.parse(text));
}

function pack(value: unknown): unknown {
  switch (typeof value) {
    case 'undefined':
      // JSON would drop such a key, and turn such an array item into null.
      return { [TAG]: 'undefined' };
    case 'bigint':
      return { [TAG]: 'bigint', value: String(value) };
    case 'number':
      // JSON writes NaN and the infinities as null and -0 as 0. `String(-0)` is '0' too, so its
      // sign is spelled out.
      return Number.isFinite(value) && !Object.is(value, -0)
        ? value
        : { [TAG]: 'number', value: Object.is(value, -0) ? '-0' : String(value) };
    case 'object':
      return value === null ? null : packObject(value);
    default:
      return value;
  }
}

/**
 * The built-in kinds must be tested before the record at the end: a Map has no entries of its own
 * there and would arrive as {}.
 */
function packObject(value: object): unknown {
  if (Array.isArray(value)) return value.map(pack);
  // The time is packed as well, because an invalid date has NaN for it.
  if (value instanceof Date) return { [TAG]: 'date', value: pack(value.getTime()) };
  if (value instanceof RegExp) return { [TAG]: 'regexp', value: [value.source, value.flags] };
  if (value instanceof Map) return { [TAG]: 'map', value: pack([...value]) };
  if (value instanceof Set) return { [TAG]: 'set', value: pack([...value]) };
  if (value instanceof Error) {
    return { [TAG]: 'error', value: [value.name, value.message, value.stack ?? ''] };
  }
  if (value instanceof ArrayBuffer) {
    return { [TAG]: 'bytes', value: packBytes('ArrayBuffer', new Uint8Array(value)) };
  }
  if (ArrayBuffer.isView(value)) {
    // A view may cover only part of its buffer: bytes 1 to 3 of [1, 2, 3, 4] send just [2, 3].
    const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
    return { [TAG]: 'bytes', value: packBytes(value.constructor.name, bytes) };
  }
  const entries = Object.entries(value).map(([key, entry]) => [key, pack(entry)]);
  const record = Object.fromEntries(entries);
  // A record like { $type: 'date' } would be read as a tagged value, so it travels as [['$type',
  // 'date']] under the tag 'record'.
  return TAG in value ? { [TAG]: 'record', value: entries } : record;
}

function packBytes(name: string, bytes: Uint8Array): Bytes {
  let text = '';
  // A call takes only so many arguments.
  for (let at = 0; at < bytes.length; at += 0x8000) {
    // One character for each byte keeps all codes below 256, which `btoa` demands; [2, 3] becomes
    // 'AgM='. 70,000 bytes take three rounds, the last with 4,464.
    text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
  }
  return { name, base64: btoa(text) };
}

function unpack(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(unpack);
  // Any object with the key is a wrapper here, since `packObject` wraps the records that had it
  // themselves.
  if (TAG in value) return unpackTagged(value as { [TAG]: string; value: unknown });
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, unpack(entry)]));
}

function unpackTagged(tagged: { [TAG]: string; value: unknown }): unknown {
  const { value } = tagged;
  switch (tagged[TAG]) {
    case 'undefined':
      return undefined;
    case 'bigint':
      return BigInt(value as string);
    case 'number':
      return Number(value);
    case 'date':
      return new Date(unpack(value) as number);
    case 'regexp': {
      const [source, flags] = value as [string, string];
      return new RegExp(source, flags);
    }
    case 'map':
      return new Map(unpack(value) as [unknown, unknown][]);
    case 'set':
      return new Set(unpack(value) as unknown[]);
    case 'error': {
      const [name, message, stack] = value as [string, string, string];
      const error = new (ERRORS[name as keyof typeof ERRORS] ?? Error)(message);
      // Replaces the stack made on this side with the sender's.
      error.stack = stack;
      return error;
    }
    case 'bytes':
      return unpackBytes(value as Bytes);
    default:
      // The tag 'record' ends up here; its entries were packed one by one, so only their values
      // are unpacked.
      return Object.fromEntries(
        (value as [string, unknown][]).map(([key, entry]) => [key, unpack(entry)]),
      );
  }
}

function unpackBytes({ name, base64 }: Bytes): unknown {
  const bytes = Uint8Array.from(atob(base64), (char) => char.charCodeAt(0));
  if (name === 'ArrayBuffer') return bytes.buffer;
  if (name === 'DataView') return new DataView(bytes.buffer);
  const View = BINARY[name as keyof typeof BINARY] ?? Uint8Array;
  // The buffer is new and holds exactly the view's bytes, so no offset or length is needed: 8
  // bytes make a Float32Array of two.
  return new View(bytes.buffer);
}

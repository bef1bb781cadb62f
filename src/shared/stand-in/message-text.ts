/**
 * Converts bridge messages to text, because the stand-in's connection can only send text. Electron sends a structured
 * clone. Making one first refuses what Electron would refuse, such as a promise that somebody forgot to await.
 */
export function textOfMessage(value: unknown): string {
  return JSON.stringify(packed(structuredClone(value)));
}

export function messageOfText(text: string): unknown {
  return unpacked(JSON.parse(text));
}

/** Values that JSON cannot represent are written as `{[KIND]: their type, of: their content}`. */
const KIND = '$kind';

interface Packed {
  [KIND]: string;
  of?: unknown;
}

function packed(value: unknown): unknown {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return value;
    case 'number':
      return Number.isFinite(value) ? value : { [KIND]: 'number', of: String(value) };
    case 'undefined':
      return { [KIND]: 'undefined' };
    case 'bigint':
      return { [KIND]: 'bigint', of: String(value) };
    default:
      return value === null ? null : packedObject(value as object);
  }
}

function packedObject(value: object): unknown {
  if (Array.isArray(value)) return value.map(packed);
  if (value instanceof Date) return { [KIND]: 'date', of: packed(value.getTime()) };
  if (value instanceof Map) return { [KIND]: 'map', of: [...value].map(packed) };
  if (value instanceof Set) return { [KIND]: 'set', of: [...value].map(packed) };
  if (value instanceof ArrayBuffer) return { [KIND]: 'buffer', of: base64Of(new Uint8Array(value)) };
  if (ArrayBuffer.isView(value)) {
    return {
      [KIND]: 'bytes',
      of: base64Of(new Uint8Array(value.buffer, value.byteOffset, value.byteLength)),
    };
  }
  const record = Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, packed(entry)]));
  return KIND in record ? { [KIND]: 'record', of: record } : record;
}

function unpacked(value: unknown): unknown {
  if (value === null || typeof value !== 'object') return value;
  if (Array.isArray(value)) return value.map(unpacked);
  return KIND in value ? unpackedKind(value as Packed) : unpackedRecord(value);
}

function unpackedKind({ [KIND]: kind, of }: Packed): unknown {
  switch (kind) {
    case 'number':
      return Number(of);
    case 'bigint':
      return BigInt(of as string);
    case 'date':
      return new Date(unpacked(of) as number);
    case 'map':
      return new Map(unpacked(of) as [unknown, unknown][]);
    case 'set':
      return new Set(unpacked(of) as unknown[]);
    case 'buffer':
      return bytesOf(of as string).buffer;
    case 'bytes':
      return bytesOf(of as string);
    case 'record':
      return unpackedRecord(of as object);
    default:
      return undefined;
  }
}

function unpackedRecord(value: object): object {
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, unpacked(entry)]));
}

function base64Of(bytes: Uint8Array): string {
  let text = '';
  // Converted in pieces, because a function call can only have a limited number of arguments.
  for (let at = 0; at < bytes.length; at += 0x8000) {
    text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
  }
  return btoa(text);
}

function bytesOf(base64: string): Uint8Array {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at += 1) bytes[at] = text.charCodeAt(at);
  return bytes;
}

import type { MarkedExtension } from 'marked';

/** The address of a shared folder, such as \\NAS01\報價. In exported Markdown, each of its backslashes is doubled. */
const SERVER_PATH = /^\\\\(?=[\p{L}\p{N}][\p{L}\p{N}.-]*\\[\p{L}\p{N}])/u;

/** Keeps both backslashes at the start of such an address. The parser would leave out one. */
export const serverPathRule: MarkedExtension = {
  tokenizer: {
    escape(source) {
      const [raw] = SERVER_PATH.exec(source) ?? [];
      return raw ? { type: 'escape', raw, text: raw } : false;
    },
  },
};

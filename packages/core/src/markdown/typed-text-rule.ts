import { Tokenizer, type MarkedExtension } from 'marked';

/** The address of a shared folder, such as \\NAS01\報價. In exported Markdown, each of its backslashes is doubled. */
const SERVER_PATH = /^\\\\(?=[\p{L}\p{N}][\p{L}\p{N}.-]*\\[\p{L}\p{N}])/u;

/**
 * Keeps characters that the parser would leave out although they format nothing: a backslash of a shared folder, and the
 * blanks at the start of the lines of a paragraph, which show the structure of code and outlines.
 */
export const typedTextRule: MarkedExtension = {
  tokenizer: {
    // The parser calls this first for every block. Later, it removes from a paragraph what this pattern finds: nothing.
    space() {
      this.rules.other = { ...this.rules.other, leadingSpaceTabGlobal: /(?!)/g };
      return false;
    },
    br(source) {
      const token = Tokenizer.prototype.br.call(this, source);
      return token && { ...token, raw: token.raw.slice(0, token.raw.indexOf('\n') + 1) };
    },
    escape(source) {
      const [raw] = SERVER_PATH.exec(source) ?? [];
      return raw ? { type: 'escape', raw, text: raw } : false;
    },
  },
};

import { Tokenizer, type MarkedExtension } from 'marked';
import { isMaskedSign, maskTextSigns } from './text-signs';

/** Full-width punctuation, as the inside of a character class. U+3000 is left out: it is white space. */
export const CJK_PUNCTUATION_RANGES =
  '\u3001-\u303F\uFE10-\uFE19\uFE30-\uFE6F\uFF01-\uFF0F\uFF1A-\uFF20\uFF3B-\uFF40\uFF5B-\uFF65';

const STARS_BEFORE_MARK = new RegExp(`^\\*{2,}[${CJK_PUNCTUATION_RANGES}]`);
const MARK_BEFORE_RUN = new RegExp(`[${CJK_PUNCTUATION_RANGES}](?=[*_])`, 'g');
const WORD_CHARACTER = /[\p{L}\p{N}]/u;

/**
 * Lets bold begin and end at full-width punctuation, as in 報價**（含稅）**是 100 元. CommonMark would leave those
 * stars as text, since Chinese puts no blanks around them. ASCII punctuation keeps the usual rule: 2**(3)**2.
 *
 * It also leaves signs alone that people write as text: 10~20人，預算3~5萬 is no strikethrough, and 120*60*75 公分
 * holds no italics.
 */
export const cjkEmphasisRule: MarkedExtension = {
  tokenizer: {
    emStrong(source, masked, before = '') {
      if (isMaskedSign(source, masked)) return undefined;
      const opens = STARS_BEFORE_MARK.test(source) && WORD_CHARACTER.test(before);
      return Tokenizer.prototype.emStrong.call(this, source, masked, opens ? '' : before);
    },
    del: (source, masked) => (source.startsWith('~~') && !isMaskedSign(source, masked) ? false : undefined),
  },
  hooks: {
    // The parser looks for closing runs in this copy and counts offsets in it, so the length must not change.
    // A mark after a run is left alone: masking it would turn the end of **台積電 (TSMC)**： into an opening.
    emStrongMask: (masked) => maskTextSigns(masked).replace(MARK_BEFORE_RUN, 'a'),
  },
};

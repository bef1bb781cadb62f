import { Tokenizer, type MarkedExtension } from 'marked';
import { isMaskedSign, maskTextSigns } from './text-signs';

/** Full-width punctuation, as the inside of a character class. U+3000 is left out: it is white space. */
export const CJK_PUNCTUATION_RANGES =
  '\u3001-\u303F\uFE10-\uFE19\uFE30-\uFE6F\uFF01-\uFF0F\uFF1A-\uFF20\uFF3B-\uFF40\uFF5B-\uFF65';

const STARS_BEFORE_MARK = new RegExp(`^\\*{2,}[${CJK_PUNCTUATION_RANGES}]`);
/** A mark between two runs belongs to neither: **A (a)**、**B (b)** */
const MARK_BEFORE_RUN = new RegExp(`(?<!\\*)[${CJK_PUNCTUATION_RANGES}](?=[*_])`, 'g');
const WORD_CHARACTER = /[\p{L}\p{N}]/u;

const CHINESE = String.raw`[\p{scx=Han}\p{scx=Hira}\p{scx=Kana}\p{scx=Hang}\p{scx=Bopo}]`;
const ENDS_CHINESE = new RegExp(`${CHINESE}$`, 'u');
/**
 * Bold that begins with any other mark. Hidden names are not bold, though such marks may follow them: 王**-李** and
 * 王**(台北)、李**(台中)
 */
const BOLD_FROM_MARK = /^\*\*(?![-+/&,;|](?!\w))([\p{P}\p{S}])[^*\n]*\*\*(?!\1)/u;
const MARK_BEFORE_CHINESE = new RegExp(String.raw`(?<!\*)(?![*_])[\p{P}\p{S}](?=\*\*${CHINESE})`, 'gu');

/**
 * Lets bold begin and end at punctuation, as in 報價**（含稅）**是**$100**元. CommonMark would leave those stars as
 * text, since Chinese puts no blanks around them. Beside other letters and digits, ASCII punctuation keeps the usual
 * rule: 2**(3)**2.
 *
 * It also leaves signs alone that people write as text: 10~20人，預算3~5萬 is no strikethrough, and 120*60*75 公分
 * holds no italics.
 */
export const cjkEmphasisRule: MarkedExtension = {
  tokenizer: {
    emStrong(source, masked, before = '') {
      if (isMaskedSign(source, masked)) return undefined;
      const opens =
        (STARS_BEFORE_MARK.test(source) && WORD_CHARACTER.test(before)) ||
        (ENDS_CHINESE.test(before) && BOLD_FROM_MARK.test(source));
      return Tokenizer.prototype.emStrong.call(this, source, masked, opens ? '' : before);
    },
    del: (source, masked) => (source.startsWith('~~') && !isMaskedSign(source, masked) ? false : undefined),
  },
  hooks: {
    // The parser looks for closing runs in this copy and counts offsets in it, so the length must not change.
    // A mark after a run is left alone: masking it would turn the end of **台積電 (TSMC)**： into an opening.
    emStrongMask: (masked) =>
      maskTextSigns(masked)
        .replace(MARK_BEFORE_RUN, 'a')
        .replace(MARK_BEFORE_CHINESE, (mark) => 'a'.repeat(mark.length)),
  },
};

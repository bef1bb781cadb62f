import { Tokenizer, type MarkedExtension } from 'marked';
import { CJK_PUNCTUATION_RANGES } from './cjk-punctuation';
import { isMaskedSign, maskTextSigns } from './text-signs';

const STARS_BEFORE_MARK = new RegExp(`^\\*{2,}[${CJK_PUNCTUATION_RANGES}]`);
/** A punctuation mark between two bold texts belongs to neither: **A (a)**、**B (b)** */
const MARK_BEFORE_RUN = new RegExp(`(?<!\\*)[${CJK_PUNCTUATION_RANGES}](?=[*_])`, 'g');
const WORD_CHARACTER = /[\p{L}\p{N}]/u;

const CHINESE = String.raw`[\p{scx=Han}\p{scx=Hira}\p{scx=Kana}\p{scx=Hang}\p{scx=Bopo}]`;
const ENDS_CHINESE = new RegExp(`${CHINESE}$`, 'u');
/**
 * Bold text that begins with a punctuation mark that is not full-width. Masked names such as 王**-李** and
 * 王**(台北)、李**(台中) must not become bold.
 */
const BOLD_FROM_MARK = /^\*\*(?![-+/&,;|](?![\w-]))([\p{P}\p{S}])[^*\n]*\*\*(?!\1)/u;
const MARK_BEFORE_CHINESE = new RegExp(String.raw`(?<!\*)(?![*_])[\p{P}\p{S}](?=\*\*${CHINESE})`, 'gu');

/**
 * Allows bold text to begin and end with punctuation, as in 報價**（含稅）**是**$100**元. By the rules of CommonMark these
 * stars would stay as text, because there are no spaces around them. Beside other letters and digits, ASCII punctuation
 * follows the usual rule: 2**(3)**2.
 *
 * It also keeps signs that are meant as text: 10~20人，預算3~5萬 is not struck through, and 120*60*75 公分 has no italics.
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
    // The parser searches this copy for the end of emphasis and counts positions in it, so its length must not change.
    // A mark after a run of stars is not masked, because the end of **台積電 (TSMC)**： would otherwise look like a
    // beginning.
    emStrongMask: (masked) =>
      maskTextSigns(masked)
        .replace(MARK_BEFORE_RUN, 'a')
        .replace(MARK_BEFORE_CHINESE, (mark) => 'a'.repeat(mark.length)),
  },
};

import { lateMove } from './late-move.mjs';
import { waitingElement } from './waiting-element.mjs';

/** The beginnings of texts that say that a list is empty, or that nothing in it matches. */
const SAYS_NONE = /^\s*[（(]?(還沒有(?!讀到|結果)|尚無|目前沒有(?!啟用)|沒有[可符找任排其]|找不到符合)/;

/**
 * A screen may say 「還沒有…」 only of a list that was read. Such words go through `noneWords`, whose result can be
 * drawn only together with the state of the read.
 */
const noneWordsNeedRead = {
  create(context) {
    function check(node, text) {
      if (!SAYS_NONE.test(text)) return;
      // The text may also be one of several that the argument chooses between.
      let { parent } = node;
      while (parent.type === 'LogicalExpression' || parent.type === 'ConditionalExpression')
        parent = parent.parent;
      if (parent.type === 'CallExpression' && parent.callee.name === 'noneWords') return;
      context.report({
        node,
        message:
          'Words for an empty list: hand them to `noneWords` of core/async/read, and draw them with `ReadLine`, which knows whether the list was read.',
      });
    }
    return {
      Literal(node) {
        if (typeof node.value === 'string') check(node, node.value);
      },
      JSXText(node) {
        check(node, node.value);
      },
      TemplateLiteral(node) {
        check(node, node.quasis[0].value.cooked ?? '');
      },
    };
  },
};

const PAGE_KEYS = new Set([
  'keydown',
  'keyup',
  'keypress',
  'copy',
  'cut',
  'paste',
  'beforecopy',
  'beforecut',
]);

/** Keys that are meant for a dialog must not reach what lies behind it. `listenToPageKeys` knows what lies on top. */
const pageKeys = {
  create: (context) => ({
    CallExpression(node) {
      const { callee, arguments: given } = node;
      const name = callee.type === 'MemberExpression' ? callee.property.name : callee.name;
      if (name !== 'addEventListener' || !PAGE_KEYS.has(given[0]?.value)) return;
      context.report({
        node,
        message:
          'This would also get keys that are meant for a dialog on top: take `listenToPageKeys` of core/web/keyboard/page-keys, or a handler of React.',
      });
    },
  }),
};

/** Data from outside can be nested thousands of times, and its indents would then be many times longer than the data. */
const indentedJson = {
  create: (context) => ({
    CallExpression(node) {
      const { callee, arguments: given } = node;
      if (callee.object?.name !== 'JSON' || callee.property.name !== 'stringify' || given.length < 3) return;
      context.report({
        node,
        message:
          'JSON that people read: take `drawnJson` or `readableJson` of core/json/readable-json, whose indents have a bound.',
      });
    },
  }),
};

/** A request that is refused because the person has signed out must not be reported as an error of the program. */
const loggedErrors = {
  create: (context) => ({
    MemberExpression(node) {
      if (node.object.name !== 'console' || node.property.name !== 'error') return;
      context.report({
        node,
        message: 'Take `logError` of core/http/log-error, which knows when the sign-in has ended.',
      });
    },
  }),
};

export default {
  meta: { name: 'velmora' },
  rules: {
    'indented-json': indentedJson,
    'late-move': lateMove,
    'logged-errors': loggedErrors,
    'none-words-need-read': noneWordsNeedRead,
    'page-keys': pageKeys,
    'waiting-element': waitingElement,
  },
};

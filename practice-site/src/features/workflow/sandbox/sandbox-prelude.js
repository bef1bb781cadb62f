// oxlint-disable no-unused-expressions -- The function is the value of this script.
// Runs inside QuickJS, before any code of a workflow. It makes the names that Expressions and code can use.
(scopeText) => {
  const { variables, items, nodes } = JSON.parse(scopeText);
  const { stringify } = JSON;
  const nodeAt = new Map(nodes.map(({ name }, at) => [name, at]));
  let current = 0;

  const shown = ({ json, binary = {} }) => ({ json, binary });

  /**
   * Returns the item of a node from which the current item was made, or else the node's first item. Each item knows the
   * one from which it was made.
   */
  const pairedItem = (node) => {
    let from = items[current]?.from;
    while (from && from[0] !== node) from = nodes[from[0]].items[from[1]].from;
    return from ? nodes[node].items[from[1]] : nodes[node].items[0];
  };
  const listOf = (held, item) => ({
    get item() {
      const found = item();
      return found && shown(found);
    },
    get json() {
      return item()?.json;
    },
    first: () => held[0] && shown(held[0]),
    last: () => (held.length > 0 ? shown(held[held.length - 1]) : undefined),
    all: () => held.map(shown),
  });

  const $ = (name) => {
    const at = nodeAt.get(name);
    if (at === undefined) throw new Error(`節點「${name}」還沒有資料。`);
    return listOf(nodes[at].items, () => pairedItem(at));
  };

  Object.assign(globalThis, variables, {
    $,
    $items: (name) => (name === undefined ? items.map(shown) : $(name).all()),
    $node: new Proxy({}, { get: (_, name) => $(name) }),
    $input: listOf(items, () => items[current]),
    // An empty input box for code suggests `return items;`, so this name must exist.
    items: items.map(shown),
  });
  return {
    enter(item) {
      current = item;
      globalThis.$itemIndex = item;
      globalThis.$json = items[item]?.json ?? {};
      globalThis.$binary = items[item]?.binary ?? {};
    },
    toText: (value) => stringify(value),
  };
};

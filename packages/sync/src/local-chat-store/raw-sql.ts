import {
  type AliasableExpression,
  AliasNode,
  ColumnNode,
  type Expression,
  IdentifierNode,
  isOperationNodeSource,
  type OperationNode,
  RawNode,
  ValueNode,
} from 'kysely';

/**
 * A piece of SQL whose values are bound, like Kysely's own `sql`. That one imports the whole query builder, so
 * every screen whose store names a read would load 80 kB before its first paint. This one needs only the nodes.
 */
export function rawSql<Value>(
  fragments: TemplateStringsArray,
  ...values: unknown[]
): AliasableExpression<Value> {
  const nodes = values.map((value) =>
    isOperationNodeSource(value) ? value.toOperationNode() : ValueNode.create(value),
  );
  return expressionOf(RawNode.create(fragments, nodes));
}

/** A column's name inside `rawSql`. */
export function columnNamed(name: string): Expression<unknown> {
  return expressionOf(ColumnNode.create(name));
}

function expressionOf<Value>(node: OperationNode): AliasableExpression<Value> {
  const expression: AliasableExpression<Value> = {
    expressionType: undefined,
    toOperationNode: () => node,
    as: <Alias extends string>(alias: Alias) => ({
      expression,
      alias,
      toOperationNode: () => AliasNode.create(node, IdentifierNode.create(alias)),
    }),
  };
  return expression;
}

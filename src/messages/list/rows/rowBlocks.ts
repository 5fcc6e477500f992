const ROWS_IN_A_BLOCK = 40;

interface RowBlock<Row> {
  id: number;
  rows: Row[];
}

/**
 * The browser lays out, paints and hit-tests a list child by child, too slowly for thousands. In blocks it skips all
 * but a few. The answer sorts rows into blocks, and keeps each in the one it had: elsewhere it would be drawn anew.
 */
export function keepRowsInBlocks<Row>(keyOf: (row: Row) => string): (rows: readonly Row[]) => RowBlock<Row>[] {
  const blockOf = new Map<string, number>();
  let nextId = 0;

  return (rows) => {
    const lastRowOf = new Map(rows.map((row, index) => [blockOf.get(keyOf(row)), index]));
    const blocks = new Map<number, RowBlock<Row>>();
    let block: RowBlock<Row> | undefined;
    rows.forEach((row, index) => {
      const known = blockOf.get(keyOf(row));
      const goesOn = block && (lastRowOf.get(block.id) ?? -1) >= index;
      const begins = known !== undefined && !blocks.has(known);
      if (!block || (!goesOn && (begins || block.rows.length >= ROWS_IN_A_BLOCK))) {
        block = { id: begins ? known : nextId++, rows: [] };
        blocks.set(block.id, block);
      }
      block.rows.push(row);
      blockOf.set(keyOf(row), block.id);
    });
    return [...blocks.values()];
  };
}

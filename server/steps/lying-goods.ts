import type { Records } from './records.ts';

const places = ['CompanyID', 'ProductID', 'BatchID', 'LocationID', 'WarehouseID'];
const counts = ['Qty', 'Owned'];
const columns = [...places, ...counts].join(', ');

/** Adds a movement to what lies there, or takes it away again. */
const count = (row: 'new' | 'old', sign: '+' | '-') => `
  INSERT INTO lying (${columns}) VALUES (${places.map((field) => `${row}.${field}`).join(', ')},
    ${sign}(${row}.QtyIn - ${row}.QtyOut), ${sign}${row}.Owned)
  ON CONFLICT DO UPDATE SET ${counts.map((field) => `${field} = round(${field} + excluded.${field}, 4)`).join(', ')};
  INSERT OR REPLACE INTO numbers VALUES ('Moved ' || substr(${row}.VouDate, 1, 7), random() >> 24);`;

/**
 * What lies there now, kept by the database itself, whatever happens to movements: else every list of stock would add up all
 * that ever moved. What lay there on an earlier day is that less what has moved since, which an index holds by days. Each
 * month bears a mark that changes with its movements, so that a worth can be remembered while it holds. The mark is random, not
 * a count: that would repeat itself after a save that was taken back.
 */
export function lyingGoods({ database }: Records): void {
  database.exec(`
    CREATE TABLE lying (
      CompanyID INTEGER NOT NULL, ProductID INTEGER NOT NULL, BatchID INTEGER NOT NULL, LocationID INTEGER NOT NULL,
      WarehouseID INTEGER NOT NULL, Qty REAL NOT NULL, Owned REAL NOT NULL,
      PRIMARY KEY (${places.join(', ')})
    ) WITHOUT ROWID;
    INSERT INTO lying SELECT ${places.join(', ')}, round(sum(QtyIn - QtyOut), 4), round(sum(Owned), 4)
      FROM movements GROUP BY ${places.join(', ')};
    CREATE TRIGGER goods_moved AFTER INSERT ON movements BEGIN ${count('new', '+')} END;
    CREATE TRIGGER goods_moved_back AFTER DELETE ON movements BEGIN ${count('old', '-')} END;
    CREATE TRIGGER goods_changed AFTER UPDATE ON movements
      BEGIN ${count('old', '-')} ${count('new', '+')} END;
    CREATE INDEX movements_by_day ON movements (CompanyID, VouDate, ProductID, BatchID, LocationID, WarehouseID, QtyIn, QtyOut,
      Owned);
  `);
}

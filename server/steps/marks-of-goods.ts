import type { Records } from './records.ts';

const places = ['CompanyID', 'ProductID', 'BatchID', 'LocationID', 'WarehouseID'];
const counts = ['Qty', 'Owned'];

/** Adds a movement to what lies there, or takes it away again, and gives the products around it a new mark. */
const count = (row: 'new' | 'old', sign: '+' | '-') => `
  INSERT INTO lying (${[...places, ...counts].join(', ')}) VALUES (${places.map((field) => `${row}.${field}`).join(', ')},
    ${sign}(${row}.QtyIn - ${row}.QtyOut), ${sign}${row}.Owned)
  ON CONFLICT DO UPDATE SET ${counts.map((field) => `${field} = round(${field} + excluded.${field}, 4)`).join(', ')};
  INSERT OR REPLACE INTO numbers VALUES ('Moved ' || (${row}.ProductID / 16), random() >> 12);`;

/**
 * Every 16 products have a mark that changes with their movements, in place of every month: after a sale only what was sold has to
 * be valued anew, not all that the business owns.
 */
export function marksOfGoods({ database }: Records): void {
  database.exec(`
    DELETE FROM numbers WHERE name LIKE 'Moved %';
    INSERT INTO numbers SELECT 'Moved ' || number, random() >> 12 FROM (SELECT DISTINCT ProductID / 16 AS number FROM movements);
    DROP TRIGGER goods_moved;
    DROP TRIGGER goods_moved_back;
    DROP TRIGGER goods_changed;
    CREATE TRIGGER goods_moved AFTER INSERT ON movements BEGIN ${count('new', '+')} END;
    CREATE TRIGGER goods_moved_back AFTER DELETE ON movements BEGIN ${count('old', '-')} END;
    CREATE TRIGGER goods_changed AFTER UPDATE ON movements BEGIN ${count('old', '-')} ${count('new', '+')} END;
  `);
}

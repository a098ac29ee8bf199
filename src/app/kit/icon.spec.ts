// The tests are bundled for browsers, which have no such module to import.
const { globSync, readFileSync } = process.getBuiltinModule('node:fs');

/** The pictures that a file adds, by the names that it gives them. */
function picturesIn(file: string): [name: string, picture: string][] {
  const source = readFileSync(file, 'utf8');
  const imported = new Map(
    [...source.matchAll(/import (\w+) from '@material-design-icons\/svg\/(.+)\.svg'/g)].map(([, own, path]) => [
      own,
      path,
    ]),
  );
  return [...source.matchAll(/(?:addIcons|Object\.entries)\(\{(.+?)\}\)/gs)].flatMap(([, table]) =>
    [...table.matchAll(/(\w+)(?:: (\w+))?/g)].flatMap(([, name, own = name]): [string, string][] =>
      imported.has(own) ? [[name, imported.get(own)!]] : [],
    ),
  );
}

test('no screen changes the pictures of another: each name has one', () => {
  const known = new Map<string, string>();
  const changed = globSync('src/app/**/*.ts')
    .flatMap(picturesIn)
    .filter(([name, picture]) => {
      const before = known.get(name) ?? picture;
      known.set(name, before);
      return before !== picture;
    });
  expect(known.size).toBeGreaterThan(100);
  expect(changed).toEqual([]);
});

import { inject } from '@angular/core';
import { type Data, read } from '../../kit/data.ts';
import { AppService } from '../session/app-service.ts';
import type { Call } from './call.ts';
import { type Arguments, type Operation, reads } from './operation.ts';
import { post } from './post.ts';

/** The keys that an operation adds to the body, in their order. */
function bodyOf(names: readonly string[], values: readonly unknown[]): Data {
  const given = names.filter((name) => !name.includes('='));
  const known = Object.fromEntries(given.map((name, index) => [name, values[index]]));
  return Object.fromEntries(
    names.map((name) => {
      const [key, source = key] = name.split('=');
      return [key, read(known, source)];
    }),
  );
}

type ServiceOf<Table> = { readonly app: AppService } & {
  [Name in keyof Table]: Table[Name] extends Operation<infer Keys> ? (...values: Arguments<Keys>) => Call : never;
};

/** One call of an operation, its arguments in the order of the operation's keys. */
export function callOf(app: AppService, name: string, operation: Operation, values: unknown[]): Call {
  const { keys, path = name, reply, repeats } = operation;
  return {
    operation: path,
    reply,
    repeats: repeats || reads(name, operation),
    send: (more) => post(app, path, { ...bodyOf(keys.split(' ').filter(Boolean), values), ...more }),
  };
}

/**
 * A class with one typed method for each operation of a table. An absent value leaves its key out of the body, null
 * travels as null.
 */
export function serviceOf<Table extends Record<string, Operation>>(table: Table): new () => ServiceOf<Table> {
  class Service {
    readonly app = inject(AppService);
  }
  for (const [name, operation] of Object.entries(table)) {
    Object.defineProperty(Service.prototype, name, {
      value(this: Service, ...values: unknown[]): Call {
        return callOf(this.app, name, operation, values);
      },
    });
  }
  return Service as unknown as new () => ServiceOf<Table>;
}

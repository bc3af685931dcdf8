/** What code looks for on any object to find out what it holds: "no" is a fair answer there. */
const askedOfAnything = new Set(["then", "toJSON", "default", "__esModule"]);

function fails(name: string): unknown {
  function fail(): never {
    throw new Error(`The stand-in for Electron has no ${name}.`);
  }
  return new Proxy(fail, {
    get: (_target, member) => (typeof member === "symbol" ? undefined : fails(`${name}.${member}`)),
    construct: fail,
  });
}

/**
 * Stands behind an object's own prototype, so that a member it lacks fails by its name when it is called,
 * deep members included.
 */
export function lacking(owner: string, behind: object = Object.prototype): object {
  return new Proxy(behind, {
    get(target, member, receiver) {
      if (typeof member === "symbol" || member in target || askedOfAnything.has(member)) {
        return Reflect.get(target, member, receiver);
      }
      return fails(`${owner}.${member}`);
    },
  });
}

/** The same for an object that isn't made from a class. */
export function named<T extends object>(owner: string, members: T): T {
  return Object.setPrototypeOf(members, lacking(owner));
}

/** Members that code reads from any object to find out its type. They are undefined if they are missing. */
const OPTIONAL_MEMBERS = new Set(["then", "toJSON", "default", "__esModule"]);

/** Returns a function that throws an error with this name. All its members are such functions too. */
function createMissingMember(name: string): unknown {
  function fail(): never {
    throw new Error(`The stand-in for Electron has no ${name}.`);
  }
  return new Proxy(fail, {
    get: (_target, member) =>
      typeof member === "symbol" ? undefined : createMissingMember(`${name}.${member}`),
    construct: fail,
  });
}

/**
 * Creates a prototype for objects called `name`. Calling a member that they don't have throws an error, such as "The
 * stand-in for Electron has no shell.beep."
 */
export function createStrictPrototype(name: string, basePrototype: object = Object.prototype): object {
  return new Proxy(basePrototype, {
    get(target, member, receiver) {
      if (typeof member === "symbol" || member in target || OPTIONAL_MEMBERS.has(member)) {
        return Reflect.get(target, member, receiver);
      }
      return createMissingMember(`${name}.${member}`);
    },
  });
}

/** Makes calls of the object's missing members throw an error that contains `name`. Returns the same object. */
export function failOnMissingMembers<T extends object>(name: string, object: T): T {
  return Object.setPrototypeOf(object, createStrictPrototype(name));
}

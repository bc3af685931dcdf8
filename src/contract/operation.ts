import type { Infer, InferInput, Schema } from "./fields";

type Method = "GET" | "POST";

/** An operation of the API server. Its id is the key under which it is declared, such as "clients.list". */
export interface Operation<
  In extends Schema = Schema,
  Out extends Schema = Schema,
  M extends Method = Method,
> {
  method: M;
  path: `/v1/${string}`;
  input: In;
  output: Out;
  requiresAuth: boolean;
}

type DefineOperation<M extends Method> = <In extends Schema, Out extends Schema>(
  path: `/v1/${string}`,
  input: In,
  output: Out,
) => Operation<In, Out, M>;

export const get: DefineOperation<"GET"> = (path, input, output) => ({
  method: "GET",
  path,
  input,
  output,
  requiresAuth: true,
});
export const post: DefineOperation<"POST"> = (path, input, output) => ({
  method: "POST",
  path,
  input,
  output,
  requiresAuth: true,
});

/** For operations that are called before the user has signed in. */
export const withoutSignIn = <O extends Operation>(operation: O): O => ({
  ...operation,
  requiresAuth: false,
});

export type Operations = Record<string, Operation>;
/** What the caller sends. */
export type InputOf<O extends { input: unknown }> = InferInput<O["input"]>;
/** What the server's handler gets: the validated input. */
export type ParsedInputOf<O extends { input: unknown }> = Infer<O["input"]>;
export type OutputOf<O extends { output: unknown }> = Infer<O["output"]>;

import type { Read, Sent, Shape } from "./fields";

type Method = "GET" | "POST";

/** One operation of the API server, as its area declares it under its id. */
export interface Operation<In extends Shape = Shape, Out extends Shape = Shape, M extends Method = Method> {
  method: M;
  path: `/v1/${string}`;
  input: In;
  output: Out;
  /** Whether the call carries the signed-in user's access token. */
  requiresAuth: boolean;
}

type Declare<M extends Method> = <In extends Shape, Out extends Shape>(
  path: `/v1/${string}`,
  input: In,
  output: Out,
) => Operation<In, Out, M>;

export const get: Declare<"GET"> = (path, input, output) => ({
  method: "GET",
  path,
  input,
  output,
  requiresAuth: true,
});
export const post: Declare<"POST"> = (path, input, output) => ({
  method: "POST",
  path,
  input,
  output,
  requiresAuth: true,
});

/** An operation that works before anybody has signed in. */
export const signedOut = <O extends Operation>(operation: O): O => ({ ...operation, requiresAuth: false });

export type Operations = Record<string, Operation>;
/** What a caller sends. */
export type InputOf<O extends { input: unknown }> = Sent<O["input"]>;
/** What the server's handler gets: the input after validation. */
export type ParsedInputOf<O extends { input: unknown }> = Read<O["input"]>;
export type OutputOf<O extends { output: unknown }> = Read<O["output"]>;

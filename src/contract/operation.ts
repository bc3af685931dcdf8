import type { Read, Sent, Shape } from "./fields";

/** One operation of the API server. */
export interface OperationDefinition<In extends Shape = Shape, Out extends Shape = Shape> {
  method: "GET" | "POST";
  path: `/v1/${string}`;
  input: In;
  output: Out;
  /** Whether the call carries the signed-in user's access token. */
  requiresAuth: boolean;
}

type Define = <In extends Shape, Out extends Shape>(
  path: `/v1/${string}`,
  input: In,
  output: Out,
) => OperationDefinition<In, Out>;

export const get: Define = (path, input, output) => ({
  method: "GET",
  path,
  input,
  output,
  requiresAuth: true,
});
export const post: Define = (path, input, output) => ({
  method: "POST",
  path,
  input,
  output,
  requiresAuth: true,
});

/** An operation that works before anybody has signed in. */
export const signedOut = <O extends OperationDefinition>(operation: O): O => ({
  ...operation,
  requiresAuth: false,
});

export type Operations = Record<string, OperationDefinition>;
/** What a caller sends. */
export type InputOf<O extends OperationDefinition> = Sent<O["input"]>;
/** What the server's handler gets: the input after validation. */
export type ParsedInputOf<O extends OperationDefinition> = Read<O["input"]>;
export type OutputOf<O extends OperationDefinition> = Read<O["output"]>;

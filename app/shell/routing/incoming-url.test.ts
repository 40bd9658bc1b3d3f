/*
 * Checks which addresses authorizationMessage takes as a return, and what text it reads from them.
 */
import { expect, it } from "vitest";
import { authorizationMessage } from "./incoming-url";

// "" means a return without text, undefined no return; "baidu.example.com" fails since the whole
// host must match.
it.each([
  ["veltrana://baidu?message=Pronto%21", "Pronto!"],
  ["VELTRANA://BAIDU", ""],
  ["veltrana://baidu/done", ""],
  ["veltrana://baidu.example.com?message=x", undefined],
  ["veltrana://player?message=x", undefined],
  ["https://baidu?message=x", undefined],
  ["not an address", undefined],
])("reads %j as the return from an authorization or not", (address, message) => {
  expect(authorizationMessage(address)).toBe(message);
});

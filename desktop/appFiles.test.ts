/*
 * Checks how the application's pages and scripts are served, which headers go with them, and which
 * addresses count as the product's own. The temporary folder is filled while the module loads, so
 * its files exist before a test runs. `answer` is shared by the tests that need a working service.
 * The failing service gets an instance of its own.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { appFiles, withAppOrigin } from "./appFiles";
import { isProductPage, siteOrigins } from "./productSite";

const folder = mkdtempSync(join(tmpdir(), "plovinta-app-"));
mkdirSync(join(folder, "app/desktop"), { recursive: true });
// The sibling's name begins with the root's name, "app". A test for that prefix without a
// separator would let "/..%2fapp-secret/key" through.
mkdirSync(join(folder, "app-secret"));
writeFileSync(join(folder, "app/desktop/index.html"), "<title>Plovinta</title>");
writeFileSync(join(folder, "app-secret/key"), "secret");

const service = { siteOrigin: "https://plovinta.test", apiBase: "https://api.plovinta.test" };
const answer = appFiles(join(folder, "app"), service.apiBase, async () => service);

// An encoded slash survives URL parsing, so "..%2f" reaches the path check undecoded. A plain
// "../" would already be gone by then.
test.each([
  ["/desktop/index.html?x=1", 200, "<title>Plovinta</title>"],
  ["/desktop/missing.js", 404, "not found"],
  ["/desktop/..%2f..%2f..%2fetc/passwd", 403, "forbidden"],
  ["/..%2fapp-secret/key", 403, "forbidden"],
  ["/service.js", 200, expect.stringContaining(`globalThis.plovintaService = ${JSON.stringify(service)};`)],
])("%s is answered with %i", async (path, status, body) => {
  const reply = await answer(new URL(path, "https://plovinta.localhost"));
  expect([reply.status, Buffer.from(reply.body).toString()]).toEqual([status, body]);
});

test("a page whose web service doesn't start shows why", async () => {
  // The quotes in the message show that it is escaped before it becomes part of a script. The
  // status stays 200, because a browser doesn't run a script answered with an error.
  const failing = appFiles(folder, null, () => Promise.reject(new Error('Free "some" space.')));
  const reply = await failing(new URL("https://plovinta.localhost/service.js"));
  expect([reply.status, Buffer.from(reply.body).toString()]).toEqual([
    200,
    expect.stringContaining(JSON.stringify('Free "some" space.')),
  ]);
});

test("pages may reach the hosted web service and run no script but the application's", async () => {
  const { headers } = await answer(new URL("https://plovinta.localhost/desktop/index.html"));
  const policy = headers.find(({ name }) => name === "Content-Security-Policy")?.value;
  expect(policy).toMatch(/script-src 'self';/);
  // `[^;]*` keeps the match inside one directive.
  expect(policy).toMatch(/connect-src [^;]*https:\/\/api\.plovinta\.test/);
});

test("the web service's answers are readable for the application alone", () => {
  // The odd casing covers header names being compared without regard to case.
  const headers = [
    { name: "access-control-allow-ORIGIN", value: "*" },
    { name: "Access-Control-Allow-Credentials", value: "true" },
    { name: "Content-Type", value: "text/plain" },
  ];
  expect(withAppOrigin(headers, "https://plovinta.localhost")).toEqual([
    { name: "Content-Type", value: "text/plain" },
    { name: "Access-Control-Allow-Origin", value: "https://plovinta.localhost" },
    { name: "Vary", value: "Origin" },
  ]);
});

// Path and trailing slash are dropped, a port is kept, and an IP address gets no "www" twin.
test.each([
  ["https://www.plovinta.test/api/", ["https://plovinta.test", "https://www.plovinta.test"]],
  ["https://plovinta.test:8443", ["https://plovinta.test:8443", "https://www.plovinta.test:8443"]],
  ["http://127.0.0.1:4000", ["http://127.0.0.1:4000"]],
])("the site of %s has the origins %j", (address, expected) => {
  expect(siteOrigins(address)).toEqual(expected);
});

// Subdomains count, but a different scheme, port or mere name ending doesn't.
test.each([
  ["https://plovinta.test/dashboard", "https://plovinta.test", true],
  ["https://help.plovinta.test", "https://plovinta.test", true],
  ["http://plovinta.test", "https://plovinta.test", false],
  ["https://notplovinta.test", "https://plovinta.test", false],
  ["no address", "https://plovinta.test", false],
  ["http://127.0.0.1:4000/dashboard", "http://127.0.0.1:4000", true],
  ["http://127.0.0.1:5000/", "http://127.0.0.1:4000", false],
])("%s as a page of %s: %s", (address, site, expected) => {
  expect(isProductPage(address, site)).toBe(expected);
});

export * from "./bridge.ts";
export * from "./bridge-messages.ts";
export * from "./bridge-object.ts";
export * from "./bridge-records.ts";
export * from "./queue.ts";
export * from "./statement-text.ts";
export * from "./task-runner.ts";
export * from "./values.ts";

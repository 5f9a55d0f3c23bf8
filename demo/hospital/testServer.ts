// Started once for the tests that run inside the browser.
import type { TestProject } from 'vitest/node';
import { HospitalServer } from './HospitalServer';

export default async function setup(project: TestProject) {
  const server = new HospitalServer();
  await server.listen();
  project.provide('hospitals', server.origin);
  return () => server.close();
}

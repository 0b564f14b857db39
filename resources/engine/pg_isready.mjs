// PostgreSQL's pg_isready, for installations that lack it: ends with 0 when the server takes connections, with 1 while
// it refuses them, with 2 when nothing answers.
import { connect } from 'node:net';

const option = name => process.argv[process.argv.indexOf(name) + 1];
const STARTING = '57P03';

const parameters = Buffer.from(`user\0${option('-U')}\0database\0postgres\0\0`);
const greeting = Buffer.alloc(8);
greeting.writeInt32BE(greeting.length + parameters.length, 0);
greeting.writeInt32BE(3 << 16, 4); // protocol 3.0

const server = connect({ host: option('-h'), port: Number(option('-p')) });
server.setTimeout(3000, () => process.exit(2));
server.on('error', () => process.exit(2));
server.on('close', () => process.exit(2));
server.on('connect', () => server.write(Buffer.concat([greeting, parameters])));
// Whatever it asks or complains of, it answers.
server.on('data', answer => process.exit(answer.includes(`C${STARTING}\0`) ? 1 : 0));

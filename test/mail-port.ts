// Loaded into the program before it starts: mail servers listen on ports that a test may not open, so it goes to another one.
import { syncBuiltinESMExports } from 'node:module'
import net from 'node:net'

const { connect } = net
net.connect = ((options: net.NetConnectOpts, ...rest: []) =>
  connect('port' in options && options.port === 587 ? { ...options, port: Number(process.env['MAIL_PORT']) } : options, ...rest)) as never
syncBuiltinESMExports()

// The phone's SQL library for Node.js: its own C++ functions, each connection with the one thread that it
// has on a phone. Only the way between script and C++ is ours, since Node.js has another script engine.
#include "OPThreadPool.hpp"
#include "bridge.hpp"
#include <node_api.h>
#include <unistd.h>

namespace opsqlite {
// The library's script bindings define these, which are left out here.
std::shared_ptr<facebook::react::CallInvoker> invoker;
bool invalidated = false;
std::string _crsqlite_path;
std::string _sqlite_vec_path;
} // namespace opsqlite
using namespace opsqlite;

struct Connection {
  sqlite3 *database;
  ThreadPool thread;
};

struct Query {
  napi_deferred promise;
  std::string error;
  BridgeResult result;
  std::vector<std::vector<JSVariant>> rows;
};

static napi_threadsafe_function onScriptThread;

static std::string textOf(napi_env env, napi_value value) {
  size_t length;
  napi_get_value_string_utf8(env, value, nullptr, 0, &length);
  std::string text(length, 0);
  napi_get_value_string_utf8(env, value, text.data(), length + 1, &length);
  return text;
}

static napi_value toScript(napi_env env, const JSVariant &value) {
  napi_value result;
  if (auto number = std::get_if<double>(&value)) {
    napi_create_double(env, *number, &result);
  } else if (auto text = std::get_if<std::string>(&value)) {
    napi_create_string_utf8(env, text->data(), text->size(), &result);
  } else if (auto bytes = std::get_if<ArrayBuffer>(&value)) {
    void *copy;
    napi_create_arraybuffer(env, bytes->size, &copy, &result);
    memcpy(copy, bytes->data.get(), bytes->size);
  } else {
    napi_get_null(env, &result);
  }
  return result;
}

static JSVariant toParameter(napi_env env, napi_value value) {
  napi_valuetype type;
  napi_typeof(env, value, &type);
  if (type == napi_null || type == napi_undefined) return nullptr;
  if (type == napi_string) return textOf(env, value);
  if (type == napi_boolean) {
    bool isTrue;
    napi_get_value_bool(env, value, &isTrue);
    return isTrue;
  }
  if (type == napi_number) {
    double number;
    napi_get_value_double(env, value, &number);
    // The library stores only small numbers as whole ones, so this must tell them apart as it does.
    if (auto small = (int)number; small == number) return small;
    return number;
  }
  throw std::runtime_error("Cannot convert JSI value to C++ Variant value");
}

template <typename Items, typename Convert>
static napi_value toArray(napi_env env, const Items &items, Convert convert) {
  napi_value array;
  napi_create_array_with_length(env, items.size(), &array);
  for (size_t index = 0; index < items.size(); index++) {
    napi_set_element(env, array, index, convert(items[index]));
  }
  return array;
}

static void settle(napi_env env, napi_value, void *, void *data) {
  std::unique_ptr<Query> query(static_cast<Query *>(data));
  const auto &[promise, error, result, rows] = *query;
  if (!error.empty()) {
    napi_value reason;
    napi_create_error(env, nullptr, toScript(env, error), &reason);
    napi_reject_deferred(env, promise, reason);
    return;
  }
  const auto value = [env](const JSVariant &item) { return toScript(env, item); };
  const auto row = [&](const std::vector<JSVariant> &items) { return toArray(env, items, value); };
  napi_value answer;
  napi_create_object(env, &answer);
  const auto set = [&](const char *name, napi_value field) {
    napi_set_named_property(env, answer, name, field);
  };
  set("rowsAffected", toScript(env, double(result.affectedRows)));
  set("insertId", toScript(env, result.insertId));
  set("columnNames", toArray(env, result.column_names, value));
  set("rawRows", toArray(env, rows, row));
  napi_resolve_deferred(env, promise, answer);
}

/** Calls a function with its arguments. What it throws is thrown in the script too. */
template <napi_value (*work)(napi_env, napi_value *)>
static napi_value call(napi_env env, napi_callback_info info) {
  size_t count = 3;
  napi_value arguments[3];
  napi_get_cb_info(env, info, &count, arguments, nullptr, nullptr);
  try {
    return work(env, arguments);
  } catch (const std::exception &error) {
    napi_throw_error(env, nullptr, error.what());
    return nullptr;
  }
}

static Connection *connectionOf(napi_env env, napi_value value) {
  void *connection;
  napi_get_value_external(env, value, &connection);
  return static_cast<Connection *>(connection);
}

static napi_value openDatabase(napi_env env, napi_value *arguments) {
  auto *database =
      opsqlite_open(textOf(env, arguments[0]), textOf(env, arguments[1]), false, false);
  napi_value connection;
  napi_create_external(env, new Connection{database}, nullptr, nullptr, &connection);
  return connection;
}

static napi_value loadExtension(napi_env env, napi_value *arguments) {
  auto path = textOf(env, arguments[1]), entryPoint = textOf(env, arguments[2]);
  opsqlite_load_extension(connectionOf(env, arguments[0])->database, path, entryPoint);
  return nullptr;
}

static napi_value executeRaw(napi_env env, napi_value *arguments) {
  auto *connection = connectionOf(env, arguments[0]);
  std::vector<JSVariant> parameters;
  uint32_t count = 0;
  napi_get_array_length(env, arguments[2], &count); // leaves 0 where there is no array
  for (uint32_t index = 0; index < count; index++) {
    napi_value parameter;
    napi_get_element(env, arguments[2], index, &parameter);
    parameters.push_back(toParameter(env, parameter));
  }
  auto *query = new Query;
  napi_value promise;
  napi_create_promise(env, &query->promise, &promise);
  connection->thread.queueWork([=, text = textOf(env, arguments[1])] {
    try {
      query->result = opsqlite_execute_raw(connection->database, text, &parameters, &query->rows);
    } catch (const std::exception &error) {
      query->error = error.what();
    }
    napi_call_threadsafe_function(onScriptThread, query, napi_tsfn_blocking);
  });
  return promise;
}

static sqlite3 *settled(napi_env env, napi_value value) {
  auto *connection = connectionOf(env, value);
  sqlite3_interrupt(connection->database);
  connection->thread.waitFinished();
  return connection->database;
}

static napi_value closeDatabase(napi_env env, napi_value *arguments) {
  opsqlite_close(settled(env, arguments[0]));
  return nullptr;
}

static napi_value deleteDatabase(napi_env env, napi_value *arguments) {
  opsqlite_remove(settled(env, arguments[0]), textOf(env, arguments[1]), textOf(env, arguments[2]));
  return nullptr;
}

/** Only for a folder of temporary files does SQLite ask whether it can write and search there. */
static int withoutTemporaryFolder(const char *path, int mode) {
  return mode == (W_OK | X_OK) ? -1 : access(path, mode);
}

NAPI_MODULE_INIT() {
  // As on Android before version 13.
  auto *system = sqlite3_vfs_find(nullptr);
  system->xSetSystemCall(system, "access", (sqlite3_syscall_ptr)withoutTemporaryFolder);
  napi_create_threadsafe_function(env, nullptr, nullptr, toScript(env, std::string("sql")), 0, 1,
                                  nullptr, nullptr, nullptr, settle, &onScriptThread);
  napi_unref_threadsafe_function(env, onScriptThread);
  const auto add = [=](const char *name, napi_callback callback) {
    napi_value function;
    napi_create_function(env, name, NAPI_AUTO_LENGTH, callback, nullptr, &function);
    napi_set_named_property(env, exports, name, function);
  };
  add("open", call<openDatabase>);
  add("loadExtension", call<loadExtension>);
  add("executeRaw", call<executeRaw>);
  add("close", call<closeDatabase>);
  add("delete", call<deleteDatabase>);
  return exports;
}
